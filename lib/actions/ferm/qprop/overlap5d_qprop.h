// The overlap propagator from the last slice of a five-dimensional solve with an operator M and quark mass m:
//   M x = (0, ..., 0, gamma5 chi),   psi = (2 x[last] / (1 - m) - chi) / (1 - m).
#pragma once

#include "actions/ferm/invert/syssolver_cg_params.h"
#include "eo_linearop.h"
#include "syssolver.h"

namespace Kestrel {
// Whether a solver multiplies the source by Den^dag or the solution by Den, where Den is the denominator of the overlap
// kernel. This makes up for the same factor in the solver's operator.
enum class Denominator { none, onSource, onSolution };

// Solves for an overlap quark by conjugate gradient in five dimensions. If that does not converge before MaxCG
// iterations, the run ends. The resid returned is the norm of the five-dimensional residual; numRestarts is ignored.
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
  // Constructs the solver for an operator with a domain-wall kernel, whose denominator is 2 + (b5 - c5) D_W with the
  // Wilson operator D_W.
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
