#include "lane_cg.h"

#include "conjugate_gradient.h"

#include <numeric>

namespace Kestrel {
template <class T>
LaneCG<T>::LaneCG(const LaneOperator<T>& M, const OrderedSubset& s, LanesHold lanesHold, RightHandSide rhs,
                  std::span<const T> chi, std::span<const T> guess)
    : M(M), lanesHold(lanesHold), rhs(rhs), chi(chi), psi(s, guess), r(s, psi.lanes()), p(s, psi.lanes()),
      Mp(M.image(s), psi.lanes())
{
}

template <class T> auto LaneCG<T>::bySystem(const std::vector<double>& byLane) const -> BySystem
{
  return lanesHold == LanesHold::columns ? byLane : BySystem{std::accumulate(byLane.begin(), byLane.end(), 0.0)};
}

template <class T> LaneReals LaneCG<T>::byLane(const BySystem& factors) const
{
  return LaneReals(lanesHold == LanesHold::columns ? factors : std::vector(psi.lanes(), factors[0]));
}

// Returns the squared norms of the result.
template <class T> auto LaneCG<T>::apply(LaneResult<T> result, const LaneField<T>& x, PlusMinus isign) const -> BySystem
{
  M.applyToLanes(result, x, isign);
  return bySystem(result.norms());
}

// r = rhs - M^dag M psi. The right-hand side is formed anew, since keeping it would take a fifth field.
template <class T> void LaneCG<T>::formResidual()
{
  StopWatch watch;
  watch.start();
  p.pack(chi);
  LaneResult<T> start(r);
  if (rhs == RightHandSide::MdagChi)
    M.applyToLanes(start, p, MINUS);
  else
    p.forEach([&](int site, int g) { start.put(site, g, p(site, g)); });
  rhs_norm2 = bySystem(start.norms());

  apply(LaneResult(Mp), psi, PLUS);
  r_norm2 = apply(LaneResult(r, LaneReals(std::vector(psi.lanes(), 1.0))), Mp, MINUS);
  watch.stop();
  residualSeconds = watch.getTimeInSeconds();
}

template <class T> std::vector<CGRun> LaneCG<T>::run(double RsdCG, int MaxCG)
{
  if (r_norm2.empty()) formResidual();
  StopWatch watch;
  watch.start();
  const int systems = r_norm2.size();
  std::vector<CGRun> runs(systems);
  for (int n = 0; n < systems; ++n) {
    runs[n] = {.rhs_norm2 = rhs_norm2[n], .rsd_sq = RsdCG * RsdCG * rhs_norm2[n], .cp = r_norm2[n]};
    requireFiniteResidual(runs[n].cp, 0);
  }

  // With a = b = 0 a step only sets p = r: so the iteration begins, and so a system rests once it has converged.
  LaneReals a(psi.lanes()), b(psi.lanes());
  const LaneDirection<T> direction{psi, p, r, a, b};
  int k = 0;
  for (; k < MaxCG && !std::ranges::all_of(runs, &CGRun::converged); ++k) {
    LaneResult<T> product(Mp);
    M.applyToDirection(product, direction);
    const BySystem d = bySystem(product.norms());

    BySystem alpha(systems), beta(systems);
    for (int n = 0; n < systems; ++n)
      if (!runs[n].converged()) alpha[n] = runs[n].cp / d[n];
    a = byLane(alpha);
    const BySystem cp = apply(LaneResult(r, a), Mp, MINUS);

    for (int n = 0; n < systems; ++n)
      if (CGRun& run = runs[n]; !run.converged()) {
        requireFiniteResidual(cp[n], ++run.iterations);
        beta[n] = cp[n] / std::exchange(run.cp, cp[n]);
      }
    b = byLane(beta);
  }
  if (k > 0) {
    direction.advance();
    r_norm2.clear();
  }
  watch.stop();
  const double seconds = residualSeconds + watch.getTimeInSeconds();

  if (std::ranges::any_of(runs, &CGRun::isChecked)) formResidual();
  double shares = 0;
  for (const CGRun& run : runs) shares += run.iterations + 1;
  for (int n = 0; n < systems; ++n) {
    runs[n].seconds = seconds * (runs[n].iterations + 1) / shares;
    if (runs[n].isChecked()) runs[n].actual = r_norm2[n];
  }
  return runs;
}

template class LaneCG<LatticeFermion>;
template class LaneCG<LatticeStaggeredFermion>;
} // namespace Kestrel
