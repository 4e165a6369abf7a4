// The overlap propagator from the last slice of a five-dimensional solve:
//   M x = (0, ..., 0, gamma5 chi),   psi = (2 x[last] / (1 - m) - chi) / (1 - m).
#pragma once

#include "actions/ferm/invert/syssolver_cg_params.h"
#include "eo_linearop.h"
#include "syssolver.h"

namespace Kestrel {
// An operator that was multiplied by its kernel's denominator needs the same on the source (the adjoint, from the
// left) or on the solution (from the right).
enum class Denominator { none, onSource, onSolution };

// Operator is the whole or the even-odd interface. It always solves by one run of the conjugate gradient, which has to
// stop before MaxCG; resid is |M x - source| in five dimensions.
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
  // With Den = 2 + (b5 - c5) D_W.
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
