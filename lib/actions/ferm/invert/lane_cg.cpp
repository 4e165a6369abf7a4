/*
 * Advances all lanes in step, with scalars of its own for each system. run() starts from the true
 * residual that formResidual() leaves in r; then firstStep() moves psi and p on and begins M^dag M
 * p, and descend() finishes it and lowers r. The update of psi thus lags behind that of r until
 * the loop has ended. A later run() goes on from psi, but with a fresh direction.
 */
#include "lane_cg.h"

#include "conjugate_gradient.h"

#include <numeric>

namespace Kestrel {
template <class T>
LaneCG<T>::LaneCG(const LaneNormalOperator<T>& M, const OrderedSubset& s, LanesHold lanesHold, RightHandSide rhs,
                  std::span<const T> chi, std::span<const T> guess)
    : M(M), lanesHold(lanesHold), rhs(rhs), chi(chi), psi(s, guess), r(s, psi.lanes()), p(s, psi.lanes()),
      work(s, psi.lanes())
{
}

template <class T> auto LaneCG<T>::bySystem(const std::vector<double>& byLane) const -> BySystem
{
  // Slices are parts of one system, so their norms add up: lanes of 1, 2, 3 and 4 give the single
  // entry 10, while columns keep all four.
  return lanesHold == LanesHold::columns ? byLane : BySystem{std::accumulate(byLane.begin(), byLane.end(), 0.0)};
}

template <class T> LaneReals LaneCG<T>::byLane(const BySystem& factors) const
{
  return LaneReals(lanesHold == LanesHold::columns ? factors : std::vector(psi.lanes(), factors[0]));
}

// r -= a M^dag M x, after the first step on x. Returns |r|^2.
template <class T> auto LaneCG<T>::descend(const LaneReals& a) -> BySystem
{
  LaneResult<T> result(r, a);
  M.secondStep(result, work);
  return bySystem(result.norms());
}

// r = rhs - M^dag M psi. The right-hand side is formed anew, since keeping it would take a fifth field.
template <class T> void LaneCG<T>::formResidual()
{
  StopWatch watch;
  watch.start();
  // p serves as scratch here, which costs no direction, since run() restarts with p = r.
  p.pack(chi);
  LaneResult<T> start(r);
  if (rhs == RightHandSide::MdagChi)
    M.secondStep(start, p);
  else
    p.forEach([&](int site, int g) { start.put(site, g, p(site, g)); });
  rhs_norm2 = bySystem(start.norms());

  M.firstStep(work, psi);
  r_norm2 = descend(LaneReals(std::vector(psi.lanes(), 1.0)));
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
    const BySystem d = bySystem(M.firstStep(work, direction));

    BySystem alpha(systems), beta(systems);
    // A converged system keeps alpha = 0, which also avoids a division 0 / 0 where its residual is
    // exactly zero.
    for (int n = 0; n < systems; ++n)
      if (!runs[n].converged()) alpha[n] = runs[n].cp / d[n];
    a = byLane(alpha);
    const BySystem cp = descend(a);

    for (int n = 0; n < systems; ++n)
      if (CGRun& run = runs[n]; !run.converged()) {
        requireFiniteResidual(cp[n], ++run.iterations);
        beta[n] = cp[n] / std::exchange(run.cp, cp[n]);
      }
    b = byLane(beta);
  }
  if (k > 0) {
    // The last alpha has reached r but not yet psi, which would otherwise stay one step short.
    direction.advance();
    r_norm2.clear();
  }
  watch.stop();
  const double seconds = residualSeconds + watch.getTimeInSeconds();

  if (std::ranges::any_of(runs, &CGRun::isChecked)) formResidual();
  double shares = 0;
  // Systems with 9 and 4 iterations have shares of 10 and 5, so of 30 seconds they get 20 and 10.
  // The 1 keeps the sum above zero if nothing was iterated.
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
