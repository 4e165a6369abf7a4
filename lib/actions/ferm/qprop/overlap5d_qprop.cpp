/*
 * Gets the overlap propagator from one conjugate-gradient solve in five dimensions. The
 * constructor stacks the solvers, CG inside a wrapper that covers all sites. A call puts gamma5
 * chi in the last slice, solves, and combines the last slice of the solution with chi, applying
 * the denominator before or after as side says.
 */
#include "overlap5d_qprop.h"

#include "actions/ferm/invert/syssolver_cg.h"
#include "actions/ferm/linop/unprec_dwftransf_linop_w.h"
#include "fermact5d_qprop.h"

namespace Kestrel {
namespace {
using T = LatticeFermion;
using Whole = LinearOperatorArray<T>;
using EvenOdd = EvenOddPrecLinearOperatorArray<T>;
using Solver5D = Handle<SystemSolverArray<T>>;
} // namespace

template <class Operator, Denominator side>
Overlap5DQprop<Operator, side>::Overlap5DQprop(const Handle<Operator>& A, const Operator4D& Den, const Real& m_q,
                                               const SysSolverCGParams& invParam)
    : Den(Den), m_q(toDouble(m_q)), cg(invParam)
{
  // The solver is made in the body because it needs cg, which is declared after it, with this
  // change.
  cg.numRestarts = 1;
  using OnAllSites = std::conditional_t<std::is_same_v<Operator, EvenOdd>, PrecFermAct5DQprop<T>, FermAct5DQprop<T>>;
  solve = Solver5D(new OnAllSites(A, Solver5D(new LinOpSysSolverCGArray<T>(A, cg))));
}

template <class Operator, Denominator side>
Overlap5DQprop<Operator, side>::Overlap5DQprop(const Handle<Operator>& A, const Operator4D& D_W, const Real& m_q,
                                               const Real& b5_minus_c5, const SysSolverCGParams& invParam)
    : Overlap5DQprop(A, Operator4D(new UnprecDWFTransfDenLinOp(b5_minus_c5, D_W)), m_q, invParam)
{
}

template <class Operator, Denominator side>
SystemSolverResults_t Overlap5DQprop<Operator, side>::operator()(T& psi, const T& chi) const
{
  const int N5 = solve->size(), last = N5 - 1;
  multi1d<T> source(N5), x(N5);
  source = zero;
  x = zero;
  // The caller's psi is the first guess for the last slice; the others start from zero.
  x[last] = psi;
  source[last] = Gamma(15) * chi;
  if (side == Denominator::onSource) (*Den)(source[last], T(source[last]), MINUS);

  const SystemSolverResults_t result = (*solve)(x, source);
  // A solve that uses up MaxCG counts as failed, even if it converged on its last iteration.
  if (result.n_count >= cg.MaxCG) Wren_error_exit("no convergence in the inverter");

  if (side == Denominator::onSolution) (*Den)(x[last], T(x[last]), PLUS);
  // With m_q = 0.5 this is 2 (4 x[last] - chi); m_q = 1 would divide by zero.
  psi = (1 / (1 - m_q)) * (2 / (1 - m_q) * x[last] - chi);
  return result;
}

template class Overlap5DQprop<EvenOdd, Denominator::none>;
template class Overlap5DQprop<EvenOdd, Denominator::onSource>;
template class Overlap5DQprop<EvenOdd, Denominator::onSolution>;
template class Overlap5DQprop<Whole, Denominator::none>;
template class Overlap5DQprop<Whole, Denominator::onSource>;
template class Overlap5DQprop<Whole, Denominator::onSolution>;
} // namespace Kestrel
