/*
 * Solves M^dag M psi = chi by conjugate gradient, so M itself need not be Hermitian. Single
 * fields, and arrays whose operator is not a LaneOperator, go through InvCG2_a; the other arrays,
 * and several right-hand sides at once, go through LaneCG. Both paths describe a solve by a CGRun,
 * which conclude() turns into console lines, a flop count and the result. A separate routine runs
 * the same kernels for a fixed number of iterations to time them.
 */
#include "invcg2.h"

#include "conjugate_gradient.h"
#include "lane_cg.h"

namespace Kestrel {
namespace {
// A single field counts as one slice, so the flop count can treat fields and arrays alike.
template <class T> int slices(const OLattice<T>&) { return 1; }
template <class T> int slices(const multi1d<OLattice<T>>& f) { return f.size(); }

void announce() { WrenIO::cout << "InvCG2: starting" << std::endl; }

// A norm or an update of one vector counts as 48 flops a site. The iteration that converges needs no new direction.
template <class Operator> void reportFlops(const char* name, const Operator& M, int slices, const CGRun& run)
{
  // Two norms come before the loop, of chi and of r. An iteration has five passes: the norm of Mp,
  // the update of r and its norm, and the updates of psi and p. Ten iterations of a checked run
  // give 2 + 50 - 1 = 51.
  const std::uint64_t iterations = run.iterations, passes = 2 + 5 * iterations - run.isChecked();
  FlopCounter flops;
  // Each iteration applies M and its adjoint once, and so does the starting residual, hence the +
  // 1. The residual computed after the solve is not counted.
  flops.addFlops(2 * (iterations + 1) * M.nFlops());
  flops.addSiteFlops((48 * passes + 24) * slices, M.subset());
  flops.report(name, run.seconds);
}

// The console lines at the end of a run, and its result.
template <class Operator> SystemSolverResults_t conclude(const Operator& M, int slices, const CGRun& run)
{
  constexpr bool isArray = isArrayOperator<Operator>;
  // A solve of a single field that needs no iteration prints no line here; for an array the
  // starting cp and its bound are shown.
  if (!run.converged())
    WrenIO::cerr << "Nonconvergence Warning" << std::endl;
  else if (run.iterations > 0)
    WrenIO::cout << "InvCG: k = " << run.iterations << "  cp = " << run.cp << std::endl;
  else if (isArray)
    WrenIO::cout << "InvCG: k = 0  cp = " << run.cp << "  rsd_sq = " << run.rsd_sq << std::endl;
  reportFlops(isArray ? "invcg2_array" : "invcg2", M, slices, run);

  if (!isArray && !run.converged())
    WrenIO::cerr << "too many CG iterations: count =" << run.iterations << " rsd^2= " << run.cp << std::endl;
  if (isArray && run.isChecked())
    WrenIO::cout << "Actual residual r = " << std::sqrt(run.actual)
                 << " Actual relative residual=" << std::sqrt(run.actual / run.rhs_norm2) << std::endl;
  // Prefers the recomputed residual; otherwise the value that the iteration kept has to serve.
  // Both are squared norms.
  return {run.iterations, std::sqrt(run.isChecked() ? run.actual : run.cp)};
}

// r = chi - M^dag M psi; returns |r|^2.
template <class Operator, class Field> double residual(const Operator& M, const Field& chi, const Field& psi, Field& r)
{
  Field Mpsi = M.newField();
  M(Mpsi, psi, PLUS);
  M(r, Mpsi, MINUS);
  // r holds M^dag M psi at this point and is replaced slice by slice, so no further field is
  // needed.
  forEachSlice([&](auto& r, const auto& chi) { r[M.subset()] = chi - r; }, r, chi);
  return toDouble(norm2(r, M.subset()));
}

template <class Operator, class Field>
SystemSolverResults_t InvCG2_a(const Operator& M, const Field& chi, Field& psi, const Real& RsdCG, int MaxCG)
{
  const OrderedSubset& s = M.subset();
  announce();
  StopWatch watch;
  watch.start();

  CGRun run;
  // Mp is allocated once, outside the loop, and reused by each call of the lambda.
  Field r = M.newField(), Mp = M.newField();
  run.rhs_norm2 = toDouble(norm2(chi, s));
  run.rsd_sq = toDouble(RsdCG * RsdCG) * run.rhs_norm2;
  run.cp = residual(M, chi, psi, r);
  run.iterations = conjugateGradient(psi, r, run.cp, run.rsd_sq, MaxCG, s, [&](Field& MMp, const Field& p) {
    M(Mp, p, PLUS);
    // p^dag M^dag M p equals |M p|^2, so a norm replaces the inner product, and the value cannot
    // be negative.
    const double d = toDouble(norm2(Mp, s));
    M(MMp, Mp, MINUS);
    return d;
  });
  // Stops before the residual is recomputed, so the time covers the same work as the flop count.
  watch.stop();
  run.seconds = watch.getTimeInSeconds();
  // Overwrites r, which the iteration no longer needs.
  if (run.isChecked()) run.actual = residual(M, chi, psi, r);
  return conclude(M, slices(psi), run);
}
} // namespace

SystemSolverResults_t InvCG2(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi, LatticeFermion& psi,
                             const Real& RsdCG, int MaxCG)
{
  return InvCG2_a(M, chi, psi, RsdCG, MaxCG);
}
SystemSolverResults_t InvCG2(const LinearOperator<LatticeStaggeredFermion>& M, const LatticeStaggeredFermion& chi,
                             LatticeStaggeredFermion& psi, const Real& RsdCG, int MaxCG)
{
  return InvCG2_a(M, chi, psi, RsdCG, MaxCG);
}
SystemSolverResults_t InvCG2(const LinearOperatorArray<LatticeFermion>& M, const multi1d<LatticeFermion>& chi,
                             multi1d<LatticeFermion>& psi, const Real& RsdCG, int MaxCG)
{
  // Both fields need one slice for each slice of the operator, whichever path is taken below.
  for (const int length : {chi.size(), psi.size()})
    if (length != M.size()) Wren_error_exit("InvCG2: a field of %d slices for an operator of %d", length, M.size());
  // Null if the operator does not offer the lane interface; the solve then takes the general path.
  const auto* const onLanes = dynamic_cast<const LaneOperator<LatticeFermion>*>(&M);
  if (!onLanes) return InvCG2_a(M, chi, psi, RsdCG, MaxCG);

  announce();
  LaneCG<LatticeFermion> cg(*onLanes, M.subset(), LanesHold::slices, RightHandSide::chi, chi, psi);
  // The slices together form one system, so its single run is element 0.
  const CGRun run = cg.run(toDouble(RsdCG), MaxCG)[0];
  // The solution is kept inside cg until it is unpacked into psi.
  cg.solution().unpack(psi);
  return conclude(M, M.size(), run);
}

// Tells a caller how many right-hand sides to pass together: just one if the operator is not a
// LaneOperator.
template <class T> int columnsOfInvCG2(const LinearOperator<T>& M)
{
  return dynamic_cast<const LaneOperator<T>*>(&M) ? columnsTogether : 1;
}

template <class T>
std::vector<SystemSolverResults_t> InvCG2(const LinearOperator<T>& M, RightHandSide rhs, std::span<const T> chi,
                                          std::span<T> psi, const SysSolverCGParams& param)
{
  // The cast to a reference throws std::bad_cast if M is not a LaneOperator.
  LaneCG<T> cg(dynamic_cast<const LaneOperator<T>&>(M), M.subset(), LanesHold::columns, rhs, chi, psi);
  std::vector<std::vector<CGRun>> runs;
  // All restarts use the same cg object, and psi is written once, after the last of them. Each
  // restart yields one CGRun for each column.
  for (int i = 0; i < param.numRestarts; ++i) runs.push_back(cg.run(toDouble(param.RsdCG), param.MaxCG));
  cg.solution().unpack(psi);

  std::vector<SystemSolverResults_t> results(chi.size());
  // Columns form the outer loop, so the console shows all restarts of one column before the next
  // column.
  for (std::size_t c = 0; c < chi.size(); ++c)
    for (const std::vector<CGRun>& run : runs) {
      announce();
      const SystemSolverResults_t last = conclude(M, 1, run[c]);
      // Iterations add up over the restarts, while the residual is that of the last one: 120 and
      // then 30 iterations give 150.
      results[c] = {results[c].n_count + last.n_count, last.resid};
    }
  return results;
}

#define INSTANTIATE(T)                                                                                                 \
  template int columnsOfInvCG2(const LinearOperator<T>&);                                                              \
  template std::vector<SystemSolverResults_t> InvCG2(const LinearOperator<T>&, RightHandSide, std::span<const T>,      \
                                                     std::span<T>, const SysSolverCGParams&);
INSTANTIATE(LatticeFermion)
INSTANTIATE(LatticeStaggeredFermion)
#undef INSTANTIATE

SystemSolverResults_t InvCG2_timings(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi,
                                     LatticeFermion& psi, int MaxCG)
{
  // Does the work of a solve with both coefficients fixed at 1 and no test for convergence, so
  // exactly MaxCG iterations are timed. psi is changed but is no solution.
  const OrderedSubset& s = M.subset();
  announce();
  StopWatch watch;
  watch.start();

  LatticeFermion r, Mp, MMp;
  // The norms here and in the loop are computed for their cost alone; their values are dropped.
  norm2(chi, s);
  residual(M, chi, psi, r);

  LatticeFermion p = r;
  int k = 0;
  for (; k < MaxCG; ++k) {
    M(Mp, p, PLUS);
    norm2(Mp, s);
    M(MMp, Mp, MINUS);
    subtractNorm2(r, 1, MMp, s);
    advance(psi, 1, p, 1, r, s);
  }
  watch.stop();
  reportFlops("invcg2_timings", M, 1, {.iterations = k, .cp = HUGE_VAL, .seconds = watch.getTimeInSeconds()});
  WrenIO::cout << "InvCG2 Timings: Iteration Count = " << k << std::endl;

  SystemSolverResults_t result;
  result.n_count = MaxCG;
  // A fixed number, not a measured residual.
  result.resid = 1e-30;
  return result;
}
} // namespace Kestrel
