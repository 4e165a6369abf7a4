// The parity-breaking Wilson actions, for twisted-mass quarks: "PARWILSON" solves on the odd sites,
// "UNPRECONDITIONED_PARWILSON" on all.
#pragma once

#include "actions/ferm/linop/parwilson_linop.h"
#include "fermact_env.h"
#include "fermact_with_params.h"

namespace Kestrel {
struct ParWilsonFermActParams
{
  ParWilsonFermActParams() = default;
  ParWilsonFermActParams(XMLReader& xml, const std::string& path);

  Real Mass = 0; // in the input either "Mass" or "Kappa"
  Real H = 0;    // of the term i H gamma5
};
void read(XMLReader& xml, const std::string& path, ParWilsonFermActParams& param);
using EvenOddPrecParWilsonFermActParams = ParWilsonFermActParams;
using UnprecParWilsonFermActParams = ParWilsonFermActParams;

template <class Base, class LinOp> class ParWilsonFermAct : public FermActWithParams<Base, ParWilsonFermActParams>
{
public:
  using FermActWithParams<Base, ParWilsonFermActParams>::FermActWithParams;
  LinOp* linOp(typename Base::State state) const override { return new LinOp(state, this->param.Mass, this->param.H); }

  // Ends the run: this action has no Hermitian operator, since its gamma5 M is not Hermitian.
  LinearOperator<LatticeFermion>* hermitianLinOp(typename Base::State) const override
  {
    Wren_error_exit("%s not implemented yet for this action\n",
                    std::is_same_v<LinOp, UnprecParWilsonLinOp> ? "hermitianLinOp" : "gamma5HermLinOp");
  }
};
using EvenOddPrecParWilsonFermAct =
    ParWilsonFermAct<EvenOddPrecConstDetWilsonTypeFermAct<LatticeFermion>, EvenOddPrecParWilsonLinOp>;
using UnprecParWilsonFermAct = ParWilsonFermAct<UnprecWilsonTypeFermAct<LatticeFermion>, UnprecParWilsonLinOp>;

DECLARE_FERMACT_4D(EvenOddPrecParWilsonFermAct)
DECLARE_FERMACT_4D(UnprecParWilsonFermAct)
} // namespace Kestrel
