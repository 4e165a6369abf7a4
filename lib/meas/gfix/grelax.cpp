#include "meas/gfix/grelax.h"

#include "util/gauge/lane_angles.h"
#include "util/gauge/neighbors.h"
#include "util/gauge/reunit.h"
#include "wren_stencil.h"

#include <span>

namespace Kestrel {
namespace {
// The same axis and omega times the angle. The element -1 has no axis, and takes the third.
WREN_INLINE SU2Components<Lanes> overRelaxed(const SU2Components<Lanes>& a, double omega)
{
  const Lanes sine = squareRoot(a[1] * a[1] + a[2] * a[2] + a[3] * a[3]), none{};
  const RComplex<Lanes> turned = phaseOf(omega * angleOf(a[0], sine));
  const Lanes scale = sine > fuzz ? turned.imag() / sine : none;
  const Lanes withoutAxis = sine > fuzz ? none : a[0] < 0 ? turned.imag() : none;
  return {turned.real(), scale * a[1], scale * a[2], scale * a[3] + withoutAxis};
}

double realTrace(const ColorMatrixOf<Lanes>& a, const ColorMatrixOf<Lanes>& b, const LaneSites& sites)
{
  const Lanes traces = realPart(traceMultiply(a, b));
  double sum = 0;
  for (int l = 0; l < sites.count; ++l) sum += traces[l];
  return sum;
}
} // namespace

GaugeRelaxation::GaugeRelaxation(const GaugeField& u, int j_decay, bool OrDo, const Real& OrPara)
    : u(u), OrDo(OrDo), OrPara(toDouble(OrPara))
{
  std::vector<LatticeColorMatrix> back;
  for (int mu = 0; mu < Nd; ++mu)
    if (mu != j_decay) {
      directions.push_back(mu);
      back.push_back(adj(shift(u[mu], BACKWARD, mu)));
    }
  for (int cb = 0; cb < 2; ++cb) {
    links[cb] = poolArray<ColorMatrixOf<Lanes>>(2 * directions.size() * (Layout::sitesOnNode() / 2 / laneCount + 1));
    ColorMatrixOf<Lanes>* link = links[cb].get();
    forEachSiteInLanes(rb[cb], [&](const LaneSites& sites) {
      for (std::size_t n = 0; n < directions.size(); ++n) {
        *link++ = load(u[directions[n]], sites);
        *link++ = load(back[n], sites);
      }
    });
  }
}

// The transformed links that leave x add up to g(x) K(x), where K takes the neighbours' g from around. Returns this
// node's traces of those links. A site of Landau gauge moves 1.6 kB: eight links, a neighbour, and its g twice.
LinkTraces GaugeRelaxation::relax(LatticeColorMatrix& g, const LatticeColorMatrix& around, int cb,
                                  std::initializer_list<ColorPair> subgroups, bool reunitarise) const
{
  std::vector<Neighbors<FieldLeaf<ColorMatrixSite>>> neighbours;
  for (const int mu : directions)
    for (const int isign : {FORWARD, BACKWARD}) neighbours.emplace_back(around, isign, mu, Receivers(cb));
  for (const auto& next : neighbours) next.wait();

  // A rotation is one long chain of dependent steps, so those of several groups of sites go side by side.
  struct Group
  {
    LaneSites sites;
    ColorMatrixOf<Lanes> g, K, K_t;
  };
  std::array<Group, 4> groups;
  std::size_t filled = 0;
  LinkTraces traces;
  const ColorMatrixOf<Lanes>* link = links[cb].get();

  const auto rotate = [&] {
    const std::span batch(groups.data(), std::exchange(filled, 0));
    for (const ColorPair& colors : subgroups) {
      std::array<SU2Components<Lanes>, groups.size()> a;
      for (std::size_t n = 0; n < batch.size(); ++n) a[n] = traceMaximizer(batch[n].g, batch[n].K, colors);
      for (std::size_t n = 0; OrDo && n < batch.size(); ++n) a[n] = overRelaxed(a[n], OrPara);
      for (std::size_t n = 0; n < batch.size(); ++n) multiplyLeft(a[n], colors, batch[n].g);
    }
    for (auto& [sites, g_x, K, K_t] : batch) {
      if (reunitarise) reunitarize(g_x);
      store(g_x, g, sites);
      const double t = realTrace(g_x, K_t, sites);
      traces.t += t;
      traces.s += realTrace(g_x, K, sites) - t;
    }
  };

  forEachSiteInLanes(rb[cb], [&](const LaneSites& sites) {
    Group& group = groups[filled++];
    group.sites = sites;
    group.g = load(g, sites);
    group.K = group.K_t = {};
    for (std::size_t n = 0; n < neighbours.size(); ++n, ++link) {
      const ColorMatrixSite* next[laneCount];
      for (int l = 0; l < laneCount; ++l) next[l] = &neighbours[n].at(sites.site[l]);
      prefetch<sizeof *link>(link + 3);
      ColorMatrixOf<Lanes>& K = directions[n / 2] == tDir() ? group.K_t : group.K;
      K = K + *link * adj(load([&](int l) -> const ColorMatrixSite& { return *next[l]; }));
    }
    group.K = group.K + group.K_t;
    if (filled == groups.size()) rotate();
  });
  rotate();
  return traces;
}

void GaugeRelaxation::step(LatticeColorMatrix& g, int su2_index, int cb) const
{
  relax(g, LatticeColorMatrix(g), cb, {su2Colors(su2_index)}, false);
}

LinkTraces GaugeRelaxation::sweep(LatticeColorMatrix& g) const
{
  // Across the edge of an odd extent neighbours share a checkerboard, so K changes with every step.
  if (std::ranges::any_of(directions, [](int mu) { return Layout::lattSize()[mu] % 2; })) {
    for (int cb = 0; cb < 2; ++cb)
      for (int su2_index = 0; su2_index < 3; ++su2_index) step(g, su2_index, cb);
    reunit(g);
    return traces(g);
  }

  const auto subgroups = {su2Colors(0), su2Colors(1), su2Colors(2)};
  relax(g, g, 0, subgroups, true);
  const LinkTraces odd = relax(g, g, 1, subgroups, true); // every link has one odd end
  double sums[] = {odd.t, odd.s};
  Internal::globalSumArray(sums, 2);
  return {sums[0], sums[1]};
}

LinkTraces GaugeRelaxation::traces(const LatticeColorMatrix& g) const
{
  LinkTraces traces;
  for (const int mu : directions)
    (mu == tDir() ? traces.t : traces.s) += toDouble(innerProductReal(neighbor(g, FORWARD, mu), g * u[mu]));
  return traces;
}

void grelax(LatticeColorMatrix& g, const GaugeField& u, int j_decay, int su2_index, int cb, bool OrDo,
            const Real& OrPara)
{
  GaugeRelaxation(u, j_decay, OrDo, OrPara).step(g, su2_index, cb);
}
} // namespace Kestrel
