// The effective four-dimensional operator of domain-wall quarks: PV^-1 D on the quark field that lives on the two
// walls, where D is the domain-wall operator and the Pauli-Villars operator PV is D at mass 1.
#pragma once

#include "actions/ferm/invert/syssolver_cg_params.h"
#include "eo_linearop.h"
#include "handle.h"

namespace Kestrel {
// The effective four-dimensional operator of domain-wall quarks: puts a quark field on the two walls, applies PV^-1 D,
// and returns the quark field on the walls. D is the domain-wall operator and PV its Pauli-Villars operator. Every
// application solves with PV once, and ends the run if that takes MaxCG iterations.
template <class Operator> class DWF4DLinOp : public LinearOperator<LatticeFermion>
{
public:
  using LinearOperator::operator();
  DWF4DLinOp(const Handle<Operator>& D, const Handle<Operator>& PV, const SysSolverCGParams& invParam)
      : D(D), PV(PV), invParam(invParam)
  {
  }
  const OrderedSubset& subset() const override { return all; }
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;

private:
  const Handle<Operator> D, PV;
  const SysSolverCGParams invParam;
};
using UnprecDWF4DLinOp = DWF4DLinOp<LinearOperatorArray<LatticeFermion>>;
using UnprecPPDWF4DLinOp = DWF4DLinOp<EvenOddPrecLinearOperatorArray<LatticeFermion>>; // solves on the odd sites
} // namespace Kestrel
