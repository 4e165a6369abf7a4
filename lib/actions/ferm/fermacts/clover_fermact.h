// The clover actions: "CLOVER" solves on the odd sites, "UNPRECONDITIONED_CLOVER" on all; "SLIC" is "CLOVER" with the
// clover term on stout-smeared links.
#pragma once

#include "actions/ferm/linop/slic_linop.h"
#include "fermact_env.h"
#include "fermact_with_params.h"

namespace Kestrel {
template <class Base, class LinOp> class CloverFermAct : public FermActWithParams<Base, CloverFermActParams>
{
public:
  using FermActWithParams<Base, CloverFermActParams>::FermActWithParams;
  LinOp* linOp(typename Base::State state) const override { return new LinOp(state, this->param); }
};
using EvenOddPrecCloverFermAct =
    CloverFermAct<EvenOddPrecLogDetWilsonTypeFermAct<LatticeFermion>, EvenOddPrecCloverLinOp>;
using UnprecCloverFermAct = CloverFermAct<UnprecWilsonTypeFermAct<LatticeFermion>, UnprecCloverLinOp>;
using EvenOddPrecSLICFermAct = CloverFermAct<EvenOddPrecLogDetWilsonTypeFermAct<LatticeFermion>, EvenOddPrecSLICLinOp>;

DECLARE_FERMACT_4D(EvenOddPrecCloverFermAct)
DECLARE_FERMACT_4D(UnprecCloverFermAct)
DECLARE_FERMACT_4D(EvenOddPrecSLICFermAct)
} // namespace Kestrel
