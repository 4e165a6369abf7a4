// "POLYNOMIAL_CHEBYSHEV": another action's operators and propagators, and a polynomial preconditioner made from them.
#pragma once

#include "fermact_env.h"
#include "fermact_with_params.h"

namespace Kestrel {
struct PolyChebFermActParams
{
  PolyChebFermActParams() = default;
  PolyChebFermActParams(XMLReader& xml, const std::string& path);

  int degree = 0;
  Real UpperBound = 0, LowerBound = 0; // of the spectrum of (M^dag M)^2, the polynomial's variable
  int order = 0;                       // unused
  std::string AuxFermAct;              // the other action's group, as text
};
void read(XMLReader& xml, const std::string& path, PolyChebFermActParams& param);

// Adds a polynomial preconditioner to the action that the element "AuxFermAct" describes. The fermion states follow
// this action's own parameters, not those in "AuxFermAct".
class PolyChebFermAct : public FermActWithParams<PolyWilsonTypeFermAct<LatticeFermion>, PolyChebFermActParams>
{
  using T = LatticeFermion;

public:
  PolyChebFermAct(const Handle<CreateFermState<T>>& creator, const PolyChebFermActParams& param);

  DiffLinearOperator<T>* linOp(State state) const override { return aux->linOp(state); }
  DiffLinearOperator<T>* lMdagM(State state) const override { return aux->lMdagM(state); }
  LinearOperator<T>* hermitianLinOp(State state) const override { return aux->hermitianLinOp(state); }
  SystemSolver<T>* qprop(State state, const GroupXML_t& invParam) const override { return aux->qprop(state, invParam); }

  PolyLinearOperator<T>* polyLinOp(State state) const override;
  DiffLinearOperator<T>* polyPrecLinOp(State state) const override;
  PolyPrecSystemSolver<T>* invPolyPrec(State state, const GroupXML_t& invParam) const override;

private:
  Handle<WilsonTypeFermAct<T>> aux;
};

DECLARE_FERMACT_4D(PolyChebFermAct)
} // namespace Kestrel
