// The overlap propagator from the last slice of a five-dimensional solve with an operator M and quark mass m:
//   M x = (0, ..., 0, gamma5 chi),   psi = (2 x[last] / (1 - m) - chi) / (1 - m).
#pragma once

#include "actions/ferm/invert/syssolver_cg_params.h"
#include "eo_linearop.h"
#include "syssolver.h"

namespace Kestrel {
// How to make up for a five-dimensional operator that was multiplied by the denominator Den of its kernel: apply
// Den^dag to the source, or Den to the solution.
enum class Denominator { none, onSource, onSolution };

// Solves for a four-dimensional overlap quark by conjugate gradient in five dimensions, with an operator on all sites
// or an even-odd one. Returns as resid the norm of the five-dimensional residual. A solve that does not converge before
// MaxCG iterations ends the run.
template <class Operator, Denominator side> class Overlap5DQprop : public SystemSolver<LatticeFermion>
{
public:
  using Operator4D = Handle<LinearOperator<LatticeFermion>>;
  Overlap5DQprop(const Handle<Operator>& A, const Operator4D& Den, const Real& m_q, const SysSolverCGParams& invParam);
  Overlap5DQprop(const Handle<Operator>& A, const Real& m_q,
                 const SysSolverCGParams& invParam) requires(side == Denominator::none)
      : Overlap5DQprop(A, {}, m_q, invParam)
  {
  }
  // Takes 2 + (b5 - c5) D_W for the denominator of the kernel, with the Wilson operator D_W.
  Overlap5DQprop(const Handle<Operator>& A, const Operator4D& D_W, const Real& m_q, const Real& b5_minus_c5,
                 const SysSolverCGParams& invParam);

  SystemSolverResults_t operator()(LatticeFermion& psi, const LatticeFermion& chi) const override;
  const OrderedSubset& subset() const override { return all; }

private:
  Handle<SystemSolverArray<LatticeFermion>> solve;
  const Operator4D Den;
  const double m_q;
  SysSolverCGParams cg;
};

using ContFrac5DQprop = Overlap5DQprop<EvenOddPrecLinearOperatorArray<LatticeFermion>, Denominator::none>;
using HtContFrac5DQprop = Overlap5DQprop<EvenOddPrecLinearOperatorArray<LatticeFermion>, Denominator::onSource>;
using PrecOvExt5DQprop = Overlap5DQprop<EvenOddPrecLinearOperatorArray<LatticeFermion>, Denominator::onSolution>;
using OvUnprecCF5DQprop = Overlap5DQprop<LinearOperatorArray<LatticeFermion>, Denominator::none>;
using OvHTCFZ5DQprop = Overlap5DQprop<LinearOperatorArray<LatticeFermion>, Denominator::onSource>;
using OvExt5DQprop = Overlap5DQprop<LinearOperatorArray<LatticeFermion>, Denominator::onSolution>;
} // namespace Kestrel
