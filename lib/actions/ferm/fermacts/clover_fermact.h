// The clover actions: "CLOVER" solves on the odd sites, "UNPRECONDITIONED_CLOVER" on all; "SLIC" is "CLOVER" with the
// clover term on stout-smeared links.
#pragma once

#include "actions/ferm/linop/slic_linop.h"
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

namespace EvenOddPrecCloverFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace EvenOddPrecCloverFermActEnv
namespace UnprecCloverFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace UnprecCloverFermActEnv
namespace EvenOddPrecSLICFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace EvenOddPrecSLICFermActEnv
} // namespace Kestrel
