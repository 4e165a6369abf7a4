/*
 * Arranges the sites of a node in groups, one site in each lane, so that a field can be held as
 * one LaneMatrix for each group. The constructor forms the groups, then inverts them into places,
 * and only then finds neighbours, which needs the places of all sites. Neighbours that fill one
 * group in the same lanes are referred to by that group's number; the others are gathered lane by
 * lane, from the field or from what other nodes sent.
 */
#include "util/gauge/site_groups.h"

namespace Kestrel {
namespace {
// The first number of the matrix in one lane of a field; the others follow at every laneCount-th place.
const double* numbersAt(const LaneMatrix* field, unsigned place)
{
  // A place is group * laneCount + lane: with eight lanes, place 19 is lane 3 of group 2.
  return reinterpret_cast<const double*>(field + place / laneCount) + place % laneCount;
}
constexpr int matrixNumbers = numbers<ColorMatrixSite>;
} // namespace

SiteGroups::SiteGroups(std::vector<const Map*> maps) : maps(std::move(maps)), places(Layout::sitesOnNode())
{
  formGroups();
  for (int group = 0; group < size(); ++group)
    for (int l = 0; l < laneCount; ++l)
      if (sites[group][l] >= 0) places[sites[group][l]] = group * laneCount + l;
  for (int group = 0; group < size(); ++group)
    for (const Map* map : this->maps) findNeighbors(group, *map);
}

// Each lane gets a run of the box's x-y planes. A few rows go through all planes together, so that the neighbours along
// z stay in the cache.
void SiteGroups::formGroups()
{
  constexpr int rows = 4;
  const multi1d<int>& S = Layout::subgridLattSize();
  // Rounded up so that the lanes cover all planes: 20 planes in eight lanes give runs of 3, where
  // lane 6 has two planes and lane 7 none.
  const int planes = S[2] * S[3], run = (planes + laneCount - 1) / laneCount;
  const Coords corner = Layout::site(Layout::nodeNumber(), 0); // or next to it along x
  const auto parityOf = [&](int y, int plane) {
    return (corner[1] + y + corner[2] + plane % S[2] + corner[3] + plane / S[2]) % 2;
  };

  for (int cb = 0; cb < 2; ++cb)
    for (int firstRow = 0; firstRow < S[1]; firstRow += rows)
      for (int p = 0; p < run; ++p)
        for (int y = firstRow; y < std::min(firstRow + rows, S[1]); ++y)
          for (int x = (cb + parityOf(y, p)) % 2; x < S[0]; x += 2) {
            ByLane& group = sites.emplace_back();
            for (int l = 0; l < laneCount; ++l) {
              // Where a plane has the other parity, the next site along x stands in.
              const int plane = p + l * run, x_l = (x + (parityOf(y, p) != parityOf(y, plane))) % S[0];
              // -1 marks an empty lane. Planes rise with l, so empty lanes come last in a group,
              // and the loops elsewhere may stop at the first one. Halving the index numbers the
              // sites of one parity; the other parity follows half a volume later.
              group[l] = plane < planes ? (x_l + S[0] * (y + S[1] * plane)) / 2 + cb * Layout::sitesOnNode() / 2 : -1;
            }
          }
}

void SiteGroups::findNeighbors(int group, const Map& map)
{
  const int V = Layout::sitesOnNode();
  ByLane from{};
  bool whole = true;
  for (int l = 0; l < laneCount && sites[group][l] >= 0; ++l) {
    const int site = map.sources()[sites[group][l]];
    // A value from another node is kept as ~slot, which is negative even for slot 0, so the sign
    // tells where to read.
    from[l] = site < V ? places[site] : ~(site - V);
    whole &= site < V && from[l] % laneCount == l && from[l] == from[0] + l;
  }
  // Either a group number or, as a negative number, ~index into scattered. The index is the size
  // before the push below. Entries follow the constructor's loops, all maps of one group together.
  sources.push_back(whole ? from[0] / laneCount : ~int(scattered.size()));
  if (!whole) scattered.push_back(from);
}

LaneMatrix SiteGroups::load(const LatticeColorMatrix& f, int group) const
{
  // Fills the empty lanes with a valid SU(3) matrix; store and sum skip them.
  static const ColorMatrixSite unit = ColorMatrix(1).elem();
  return Wren::load(
      [&](int l) -> const ColorMatrixSite& { return sites[group][l] >= 0 ? f.elem(sites[group][l]) : unit; });
}

void SiteGroups::store(const LaneMatrix& value, LatticeColorMatrix& f, int group) const
{
  for (int l = 0; l < laneCount && sites[group][l] >= 0; ++l)
    for (int k = 0; k < matrixNumbers; ++k) numbersOf(f.elem(sites[group][l]))[k] = numbersOf(value)[k][l];
}

double SiteGroups::sum(const Lanes& x, int group) const
{
  double sum = 0;
  for (int l = 0; l < laneCount && sites[group][l] >= 0; ++l) sum += x[l];
  return sum;
}

// Starts the exchanges of all hops before waiting for the first, so that they overlap. Keeps only
// a pointer to the field, which gather reads later.
SiteGroups::Neighbors::Neighbors(const SiteGroups& groups, const LaneMatrix* field, int cb)
    : groups(groups), field(field)
{
  for (int hop = 0; hop < groups.hops(); ++hop) {
    const Map& map = *groups.maps[hop];
    if (!map.offNode()) continue;
    faces[hop] = map.face(sizeof(ColorMatrixSite));
    double* const sent = static_cast<double*>(faces[hop]->send());
    // Sends only what receiving sites of parity cb need, so gather must not be asked for groups of
    // the other parity when a hop leaves the node.
    const auto [first, last] = map.sendSlots(Receivers(cb));
    for (long slot = first; slot < last; ++slot) {
      const double* const x = numbersAt(field, groups.places[map.sendList()[slot]]);
      for (int k = 0; k < matrixNumbers; ++k) sent[slot * matrixNumbers + k] = x[k * laneCount];
    }
    faces[hop]->start(Receivers(cb));
  }
  for (const auto& face : faces)
    if (face) face->wait();
}

// Only for hops whose source is negative. The result lies in a buffer for that hop, which the next
// gather for the same hop overwrites.
const LaneMatrix& SiteGroups::Neighbors::gather(int group, int hop)
{
  const ByLane& from = groups.scattered[~groups.source(group, hop)];
  Lanes value[matrixNumbers] = {};
  unrolled<laneCount>([&](int l) WREN_INLINE_LAMBDA {
    const auto take = [&](const double* x, int stride) WREN_INLINE_LAMBDA {
      unrolled<matrixNumbers>([&](int k) WREN_INLINE_LAMBDA { value[k][l] = x[k * stride]; });
    };
    // An empty lane has from = 0 and copies place 0 of the field as filler. Received matrices are
    // contiguous, hence stride 1 for them.
    if (from[l] >= 0)
      take(numbersAt(field, from[l]), laneCount);
    else
      take(static_cast<const double*>(faces[hop]->receive()) + long(~from[l]) * matrixNumbers, 1);
  });
  unrolled<matrixNumbers>([&](int k) WREN_INLINE_LAMBDA { numbersOf(gathered[hop])[k] = value[k]; });
  return gathered[hop];
}
} // namespace Kestrel
