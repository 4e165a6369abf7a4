#include "meas/gfix/grelax.h"

#include "util/gauge/lane_angles.h"
#include "wren_stencil.h"

namespace Kestrel {
namespace {
WREN_INLINE Lanes sineOf(const SU2Components<Lanes>& a) { return squareRoot(a[1] * a[1] + a[2] * a[2] + a[3] * a[3]); }

// The same axis and another angle. The element -1 has no axis, and takes the third.
WREN_INLINE SU2Components<Lanes> withAngle(const SU2Components<Lanes>& a, const Lanes& sine, const Lanes& angle)
{
  const RComplex<Lanes> turned = phaseOf(angle);
  const Lanes none{}, scale = sine > fuzz ? turned.imag() / sine : none;
  const Lanes withoutAxis = sine > fuzz ? none : a[0] < 0 ? turned.imag() : none;
  return {turned.real(), scale * a[1], scale * a[2], scale * a[3] + withoutAxis};
}

// sum += a b^+, for the column k of both.
WREN_INLINE void addColumnProducts(LaneMatrix& sum, const LaneMatrix& a, const LaneMatrix& b, int k)
{
  unrolled<Nc * Nc>([&](int n) WREN_INLINE_LAMBDA {
    const RComplex<Lanes>&x = a.elem().elem(n % Nc, k), &y = b.elem().elem(n / Nc, k);
    RComplex<Lanes>& z = sum.elem().elem(n % Nc, n / Nc);
    z.real() = z.real() + x.real() * y.real() + x.imag() * y.imag();
    z.imag() = z.imag() + x.imag() * y.real() - x.real() * y.imag();
  });
}

std::vector<int> fixedDirections(int j_decay)
{
  std::vector<int> directions;
  for (int mu = Nd - 1; mu >= 0; --mu)
    if (mu != j_decay) directions.push_back(mu);
  return directions;
}

std::vector<const Map*> hopsAlong(const std::vector<int>& directions)
{
  std::vector<const Map*> maps;
  for (const int mu : directions) maps.insert(maps.end(), {&shift.map(FORWARD, mu), &shift.map(BACKWARD, mu)});
  return maps;
}

LinkTraces overAllNodes(const LinkTraces& traces)
{
  double sums[] = {traces.t, traces.s};
  Internal::globalSumArray(sums, 2);
  return {sums[0], sums[1]};
}
} // namespace

GaugeRelaxation::GaugeRelaxation(const LatticeColorMatrix& start, const GaugeField& u, int j_decay, bool OrDo,
                                 const Real& OrPara)
    : directions(fixedDirections(j_decay)), OrDo(OrDo), OrPara(toDouble(OrPara)), groups(hopsAlong(directions)),
      g(poolArray<LaneMatrix>(groups.size())), links(poolArray<LaneMatrix>(long(groups.size()) * groups.hops()))
{
  for (int n = 0; n < groups.size(); ++n) g[n] = groups.load(start, n);
  for (int hop = 0; hop < groups.hops(); ++hop) {
    const int mu = directions[hop / 2];
    const LatticeColorMatrix link = hop % 2 ? LatticeColorMatrix(adj(shift(u[mu], BACKWARD, mu))) : u[mu];
    for (long n = 0; n < groups.size(); ++n) links[n * groups.hops() + hop] = groups.load(link, n);
  }
}

// The transformed links that leave x add up to g(x) K(x), where K takes the neighbours' g from around. Returns this
// node's traces of those links. A site of Landau gauge moves 1.6 kB: eight links, a neighbour, and its g twice.
LinkTraces GaugeRelaxation::relax(const LaneMatrix* around, int cb, std::initializer_list<ColorPair> subgroups,
                                  bool reunitarise)
{
  SiteGroups::Neighbors neighbours(groups, around, cb);
  const int hops = groups.hops(), timeHops = directions[0] == tDir() ? 2 : 0, end = groups.end(cb);
  LinkTraces traces;

  // A rotation is one long chain of dependent steps, so several groups take each of its stages together.
  struct Rotation
  {
    LaneMatrix K, K_t;
    SU2Components<Lanes> a;
    Lanes sine, angle;
  };
  constexpr int batch = 4;
  Rotation rotations[batch];

  for (int first = groups.first(cb); first < end; first += batch) {
    const int count = std::min(batch, end - first);
    // The links of the next batch come from memory bit by bit, during all the work on this one.
    const auto* later = reinterpret_cast<const char*>(links.get() + long(first + batch) * hops);
    const auto fetch = [&]() WREN_INLINE_LAMBDA { prefetch<256, 0, 1, Read::once>(later), later += 256; };
    const auto stage = [&](auto f) WREN_INLINE_LAMBDA {
      for (int n = 0; n < count; ++n) fetch(), f(rotations[n], g[first + n]);
    };

    for (int n = first; n < first + count; ++n) {
      const LaneMatrix* next[2 * Nd];
      for (int hop = 0; hop < hops; ++hop) next[hop] = &neighbours.at(n, hop);
      LaneMatrix K{};
      for (int hop = 0; hop < hops; ++hop) {
        if (timeHops && hop == timeHops) rotations[n - first].K_t = K;
        // What is not in the cache yet: the next group's neighbours in time and ahead in space, and this group's g.
        const LaneMatrix* const missing = hop <= timeHops   ? neighbours.whole(std::min(n + 1, end - 1), hop)
                                          : hop == hops - 1 ? &g[n]
                                                            : nullptr;
        unrolled<Nc>([&](auto k) WREN_INLINE_LAMBDA {
          fetch();
          if (missing) prefetch<sizeof K, k, Nc>(missing);
          addColumnProducts(K, links[long(n) * hops + hop], *next[hop], k);
        });
      }
      rotations[n - first].K = K;
    }

    for (const ColorPair& colors : subgroups) {
      stage([&](Rotation& r, LaneMatrix& g_x) { r.a = traceMaximizer(g_x, r.K, colors); });
      if (OrDo) {
        stage([&](Rotation& r, LaneMatrix&) { r.sine = sineOf(r.a); });
        stage([&](Rotation& r, LaneMatrix&) { r.angle = OrPara * angleOf(r.a[0], r.sine); });
        stage([&](Rotation& r, LaneMatrix&) { r.a = withAngle(r.a, r.sine, r.angle); });
      }
      stage([&](Rotation& r, LaneMatrix& g_x) { multiplyLeft(r.a, colors, g_x); });
    }
    if (reunitarise) stage([&](Rotation&, LaneMatrix& g_x) { reunitarize(g_x); });

    for (int n = first; n < first + count; ++n) {
      const auto traceWith = [&](const LaneMatrix& K) { return groups.sum(realPart(traceMultiply(g[n], K)), n); };
      const double t = timeHops ? traceWith(rotations[n - first].K_t) : 0;
      traces.t += t;
      traces.s += traceWith(rotations[n - first].K) - t;
    }
  }
  return traces;
}

void GaugeRelaxation::step(int su2_index, int cb)
{
  const PoolArray<LaneMatrix> before = poolArray<LaneMatrix>(groups.size());
  std::copy_n(g.get(), groups.size(), before.get());
  relax(before.get(), cb, {su2Colors(su2_index)}, false);
}

LinkTraces GaugeRelaxation::sweep()
{
  // Across the edge of an odd extent neighbours share a checkerboard, so K changes with every step.
  if (std::ranges::any_of(directions, [](int mu) { return Layout::lattSize()[mu] % 2; })) {
    for (int cb = 0; cb < 2; ++cb)
      for (int su2_index = 0; su2_index < 3; ++su2_index) step(su2_index, cb);
    for (int n = 0; n < groups.size(); ++n) reunitarize(g[n]);
    return traces();
  }

  const auto subgroups = {su2Colors(0), su2Colors(1), su2Colors(2)};
  relax(g.get(), 0, subgroups, true);
  return overAllNodes(relax(g.get(), 1, subgroups, true)); // every link has one odd end
}

LinkTraces GaugeRelaxation::traces()
{
  const LinkTraces even = relax(g.get(), 0, {}, false), odd = relax(g.get(), 1, {}, false);
  return overAllNodes({(even.t + odd.t) / 2, (even.s + odd.s) / 2}); // every link has two ends
}

LatticeColorMatrix GaugeRelaxation::transformation() const
{
  LatticeColorMatrix field;
  for (int n = 0; n < groups.size(); ++n) groups.store(g[n], field, n);
  return field;
}

void grelax(LatticeColorMatrix& g, const GaugeField& u, int j_decay, int su2_index, int cb, bool OrDo,
            const Real& OrPara)
{
  GaugeRelaxation relaxation(g, u, j_decay, OrDo, OrPara);
  relaxation.step(su2_index, cb);
  g = relaxation.transformation();
}
} // namespace Kestrel
