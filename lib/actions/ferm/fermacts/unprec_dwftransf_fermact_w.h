// "UNPRECONDITIONED_DWFTRANSF": the kernel of a domain wall's transfer matrix as a four-dimensional action.
#pragma once

#include "actions/ferm/linop/unprec_dwftransf_linop_w.h"
#include "fermact_env.h"
#include "fermact_with_params.h"

namespace Kestrel {
struct UnprecDWFTransfFermActParams
{
  UnprecDWFTransfFermActParams() = default;
  UnprecDWFTransfFermActParams(XMLReader& xml, const std::string& path);

  Real Mass = 0; // in the input either "Mass" or "Kappa"
  Real b5 = 0, c5 = 0;
  SysSolverCGParams invParam; // of the solve inside each application of the operator
};
void read(XMLReader& xml, const std::string& path, UnprecDWFTransfFermActParams& param);

class UnprecDWFTransfFermAct
    : public FermActWithParams<UnprecWilsonTypeFermAct<LatticeFermion>, UnprecDWFTransfFermActParams>
{
public:
  using FermActWithParams::FermActWithParams;
  UnprecDWFTransfLinOp* linOp(State state) const override;
};

DECLARE_FERMACT_4D(UnprecDWFTransfFermAct)
} // namespace Kestrel
