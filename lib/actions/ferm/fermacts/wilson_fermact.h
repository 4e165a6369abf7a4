// The Wilson actions: "WILSON" solves on the odd sites, "UNPRECONDITIONED_WILSON" on all.
#pragma once

#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "fermact.h"
#include "wilson_fermact_params.h"

namespace Kestrel {
// Base is the interface of the action, LinOp the operator that it makes.
template <class Base, class LinOp> class WilsonFermAct : public Base
{
public:
  using typename Base::State;
  WilsonFermAct(const Handle<CreateFermState<LatticeFermion>>& createState, const WilsonFermActParams& param)
      : creator(createState), param(param)
  {
  }

  LinOp* linOp(State state) const override { return new LinOp(state, param.Mass, param.anisoParam); }
  LinearOperator<LatticeFermion>* hermitianLinOp(State state) const override
  {
    return new lgherm<LatticeFermion>(linOp(state));
  }
  const CreateFermState<LatticeFermion>& getCreateState() const override { return *creator; }

private:
  const Handle<CreateFermState<LatticeFermion>> creator;
  const WilsonFermActParams param;
};
using EvenOddPrecWilsonFermAct =
    WilsonFermAct<EvenOddPrecConstDetWilsonTypeFermAct<LatticeFermion>, EvenOddPrecWilsonLinOp>;
using UnprecWilsonFermAct = WilsonFermAct<UnprecWilsonTypeFermAct<LatticeFermion>, UnprecWilsonLinOp>;

namespace EvenOddPrecWilsonFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace EvenOddPrecWilsonFermActEnv
namespace UnprecWilsonFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace UnprecWilsonFermActEnv
} // namespace Kestrel
