/*
 * Labels the sites by their coordinates, sends the labels through a map, and checks that the value
 * arriving at x is the label of the site that the map function names for x. This is done for
 * shifts, for two other map functions, and for faces that are filled, started, waited for and read
 * by hand. The last two tests give Map::make functions that it has to refuse.
 */
#include "geometry.h"
#include "support/fatal_cases.h"
#include "wren_map.h"

#include <vector>

using namespace Wren;

namespace {
// A site value that no other site has, in as many bytes as a half fermion or as one number.
struct Wide
{
  double v[12];
  Wide() = default;
  Wide(int label)
  {
    // Sixteenths are exact in binary, so the comparison with == may be exact: label 5 gives 5,
    // 5.0625 and so on up to 5.6875.
    for (int j = 0; j < 12; ++j) v[j] = label + j / 16.0;
  }
  bool operator==(const Wide&) const = default;
};

// Two decimal digits per coordinate keep labels distinct for extents up to 100: {1, 2, 3, 4}
// becomes 4030201.
int labelOf(const Coords& x) { return x[0] + 100 * (x[1] + 100 * (x[2] + 100 * x[3])); }

template <class T> std::vector<T> labels()
{
  std::vector<T> field(Layout::sitesOnNode());
  Layout::forEachSite([&](int i, const Coords& x) { field[i] = labelOf(x); });
  return field;
}

template <class T> std::vector<T> applied(const Map& map, const std::vector<T>& field)
{
  std::vector<T> result(field.size());
  map.apply([&field](int i) { return field[i]; }, result.data());
  return result;
}

Coords moved(Coords x, int step, int dir)
{
  const int L = Layout::lattSize()[dir];
  // L is added before the remainder is taken, since % keeps the sign of a negative number: with L
  // = 4, a step of -1 from 0 gives 3. The step may not go below -L.
  x[dir] = (x[dir] + step + L) % L;
  return x;
}

template <class T> void expectMoved(const Map& map, int step, int dir)
{
  const std::vector<T> result = applied(map, labels<T>());
  Layout::forEachSite([&](int i, const Coords& x) { ASSERT_EQ(result[i], T(labelOf(moved(x, step, dir)))); });
}

// Defined on arrays only, as callers write it.
struct TwoSteps : ArrayMapFunc
{
  multi1d<int> operator()(const multi1d<int>& x, int sign, int dir) const override
  {
    return toArray(moved(toCoords(x), 2 * sign, dir));
  }
  int numArray() const override { return Nd; }
};

struct Mirror : MapFunc
{
  multi1d<int> operator()(const multi1d<int>& x, int) const override
  {
    multi1d<int> y = x;
    // The mirror is its own inverse, so the backward map, applied to the mirrored field, must
    // restore the labels.
    y[3] = Layout::lattSize()[3] - 1 - x[3];
    return y;
  }
};
} // namespace

TEST(Map, ShiftBringsTheNeighbour)
{
  onEveryGrid([] {
    for (int dir = 0; dir < Nd; ++dir)
      for (int sign : {-1, +1}) {
        expectMoved<int>(shift.map(sign, dir), sign, dir);
        expectMoved<Wide>(shift.map(sign, dir), sign, dir);
        // A direction with a single node wraps around inside that node, so nothing has to be sent.
        EXPECT_EQ(shift.map(sign, dir).offNode(), Layout::logicalSize()[dir] > 1);
      }
  });
}

TEST(Map, MapsOfOtherFunctions)
{
  onEveryGrid([] {
    ArrayMap steps;
    steps.make(TwoSteps());
    for (int dir = 0; dir < Nd; ++dir) expectMoved<int>(steps.map(dir), 2, dir);

    // Some nodes exchange with others here while the middle one keeps to itself.
    BiDirectionalMap mirror;
    mirror.make(Mirror());
    const auto there = applied(mirror.map(+1), labels<int>());
    Layout::forEachSite([&](int i, const Coords& x) {
      ASSERT_EQ(there[i], labelOf({x[0], x[1], x[2], Layout::lattSize()[3] - 1 - x[3]}));
    });
    EXPECT_EQ(applied(mirror.map(-1), there), labels<int>());
  });
}

// As a fused operator does it: the eight faces of one checkerboard under way together, found through the tables.
TEST(Map, FacesOfOneCheckerboardTravelTogether)
{
  onEveryGrid([] {
    const int V = Layout::sitesOnNode();
    const std::vector<Wide> field = labels<Wide>();
    for (const Receivers receivers : {Receivers::even, Receivers::odd, Receivers::all}) {
      std::array<std::shared_ptr<MapFace>, 8> faces;
      // d packs direction and sign: d = 5 is direction 2, forward. Face buffers are all filled and
      // started before the first wait.
      for (int d = 0; d < 8; ++d) {
        const Map& map = shift.map(d % 2 ? +1 : -1, d / 2);
        faces[d] = map.face(sizeof(Wide));
        const SlotRange slots = map.sendSlots(receivers);
        // Slot k of the send buffer carries the site sendList()[k]. Only the slots that the chosen
        // receivers need are filled, and this has to be done before start.
        for (int k = slots.first; k < slots.last; ++k)
          static_cast<Wide*>(faces[d]->send())[k] = field[map.sendList()[k]];
        faces[d]->start(receivers);
      }
      // A whole shift of the same site size in between takes other buffers.
      for (int d = 0; d < 8; ++d) expectMoved<Wide>(shift.map(d % 2 ? +1 : -1, d / 2), d % 2 ? +1 : -1, d / 2);
      // The receive buffers may be read only after this wait.
      for (const auto& face : faces) face->wait();

      // Even sites fill the first half of the node and odd ones the second, so one checkerboard is
      // a plain index range.
      const int first = receivers == Receivers::odd ? V / 2 : 0;
      const int last = receivers == Receivers::even ? V / 2 : V;
      for (int d = 0; d < 8; ++d) {
        const Map& map = shift.map(d % 2 ? +1 : -1, d / 2);
        const SlotRange slots = map.receiveSlots(receivers);
        int received = 0;
        for (int i = first; i < last; ++i) {
          // A source below V is a site of this node; from V on, s - V is a slot in the receive
          // buffer. With V = 60, source 63 means slot 3.
          const int s = map.sources()[i];
          if (s >= V) {
            // Slots are handed out in the order of the receiving sites, without gaps, from the
            // first slot of this checkerboard.
            ASSERT_EQ(s - V, slots.first + received++);
            ASSERT_EQ(map.receiveList()[s - V], i);
          }
          const Coords x = moved(Layout::site(Layout::nodeNumber(), i), d % 2 ? +1 : -1, d / 2);
          ASSERT_EQ(s < V ? field[s] : static_cast<const Wide*>(faces[d]->receive())[s - V], Wide(labelOf(x)));
        }
        ASSERT_EQ(received, slots.size());
      }
    }
  });
}

namespace {
struct Collapse : MapFunc
{
  multi1d<int> operator()(const multi1d<int>& x, int sign) const override
  {
    // Sites that differ only in x[3] all get the same source when sign is positive.
    return sign > 0 ? toArray({x[0], x[1], x[2], 0}) : x;
  }
};

struct OffTheEdge : MapFunc
{
  multi1d<int> operator()(const multi1d<int>& x, int sign) const override
  {
    // With extent 8, x[3] = 7 asks for 8 and x[3] = 0 asks for -1, as there is no wrapping here.
    return toArray({x[0], x[1], x[2], x[3] + sign});
  }
};

void make(const MapFunc& f)
{
  Layout::setLattSize(toArray({4, 4, 4, 8}));
  Layout::create();
  Map().make(f);
}
} // namespace

FATAL_TEST(Map, TwoSitesFromOneSource, "Map: the map function is not one-to-one") { make(Collapse()); }
FATAL_TEST(Map, SourceOutsideTheLattice, "Map: the map function is not one-to-one") { make(OffTheEdge()); }
