// The four-dimensional solver of the domain-wall actions.
#pragma once

#include "syssolver.h"

namespace Kestrel {
// Solves for the four-dimensional quark field psi of a domain-wall action:
//   psi = (D4^-1 - 1) chi / (1 - m_q),   where D4 is the effective four-dimensional operator.
// Returns as resid the norm of the five-dimensional residual.
class DWFQprop : public SystemSolver<LatticeFermion>
{
public:
  using Operator = Handle<LinearOperatorArray<LatticeFermion>>;
  DWFQprop(const Handle<SystemSolverArray<LatticeFermion>>& invM, const Operator& M, const Operator& PV,
           const Real& m_q)
      : invM(invM), M(M), PV(PV), m_q(m_q)
  {
  }
  SystemSolverResults_t operator()(LatticeFermion& psi, const LatticeFermion& chi) const override;
  const OrderedSubset& subset() const override { return all; }

private:
  const Handle<SystemSolverArray<LatticeFermion>> invM;
  const Operator M, PV;
  const Real m_q;
};
} // namespace Kestrel
