// The Wilson actions: "WILSON" solves on the odd sites, "UNPRECONDITIONED_WILSON" on all.
#pragma once

#include "actions/ferm/linop/wilson_linop.h"
#include "fermact_env.h"
#include "fermact_with_params.h"
#include "wilson_fermact_params.h"

namespace Kestrel {
// The Wilson action, on all sites or even-odd. Base is its interface, LinOp the operator that it makes.
template <class Base, class LinOp> class WilsonFermAct : public FermActWithParams<Base, WilsonFermActParams>
{
public:
  using FermActWithParams<Base, WilsonFermActParams>::FermActWithParams;
  LinOp* linOp(typename Base::State state) const override
  {
    return new LinOp(state, this->param.Mass, this->param.anisoParam);
  }
};
using EvenOddPrecWilsonFermAct =
    WilsonFermAct<EvenOddPrecConstDetWilsonTypeFermAct<LatticeFermion>, EvenOddPrecWilsonLinOp>;
using UnprecWilsonFermAct = WilsonFermAct<UnprecWilsonTypeFermAct<LatticeFermion>, UnprecWilsonLinOp>;

DECLARE_FERMACT_4D(EvenOddPrecWilsonFermAct)
DECLARE_FERMACT_4D(UnprecWilsonFermAct)
} // namespace Kestrel
