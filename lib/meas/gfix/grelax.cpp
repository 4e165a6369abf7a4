#include "meas/gfix/grelax.h"

#include "util/gauge/lane_angles.h"
#include "util/gauge/neighbors.h"
#include "util/gauge/reunit.h"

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
    links[cb].reserve(2 * directions.size() * (Layout::sitesOnNode() / 2 / laneCount + 1));
    forEachSiteInLanes(rb[cb], [&](const LaneSites& sites) {
      for (std::size_t n = 0; n < directions.size(); ++n) {
        links[cb].push_back(load(u[directions[n]], sites));
        links[cb].push_back(load(back[n], sites));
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

  LinkTraces traces;
  const ColorMatrixOf<Lanes>* link = links[cb].data();
  forEachSiteInLanes(rb[cb], [&](const LaneSites& sites) {
    ColorMatrixOf<Lanes> K_s{}, K_t{};
    for (std::size_t n = 0; n < neighbours.size(); ++n) {
      ColorMatrixOf<Lanes>& K = directions[n / 2] == tDir() ? K_t : K_s;
      K = K + *link++ * adj(load([&](int l) -> const ColorMatrixSite& { return neighbours[n].at(sites.site[l]); }));
    }

    const ColorMatrixOf<Lanes> K = K_s + K_t;
    ColorMatrixOf<Lanes> g_x = load(g, sites);
    const char* ahead = reinterpret_cast<const char*>(link);
    for (const ColorPair& colors : subgroups) {
      // The next sites' links arrive during this long chain of dependent steps.
      for (std::size_t n = 0; n < neighbours.size() * sizeof *link / 3; n += 64, ahead += 64)
        __builtin_prefetch(ahead, 0, 2);
      const SU2Components<Lanes> a = traceMaximizer(g_x, K, colors);
      multiplyLeft(OrDo ? overRelaxed(a, OrPara) : a, colors, g_x);
    }
    if (reunitarise) reunitarize(g_x);
    store(g_x, g, sites);
    traces.s += realTrace(g_x, K_s, sites);
    traces.t += realTrace(g_x, K_t, sites);
  });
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
