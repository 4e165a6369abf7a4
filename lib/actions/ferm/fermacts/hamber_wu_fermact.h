// The Hamber-Wu action, "UNPRECONDITIONED_HAMBER-WU".
#pragma once

#include "actions/ferm/linop/hamber_wu_linop.h"
#include "fermact_env.h"
#include "fermact_with_params.h"

namespace Kestrel {
struct UnprecHamberWuFermActParams
{
  UnprecHamberWuFermActParams() = default;
  UnprecHamberWuFermActParams(XMLReader& xml, const std::string& path);

  Real Mass = 0;           // in the input either "Mass" or "Kappa"
  Real u0 = 1;             // what every link is divided by
  AnisoParam_t anisoParam; // has to be isotropic
};
void read(XMLReader& xml, const std::string& path, UnprecHamberWuFermActParams& param);

class UnprecHamberWuFermAct
    : public FermActWithParams<UnprecWilsonTypeFermAct<LatticeFermion>, UnprecHamberWuFermActParams>
{
public:
  using FermActWithParams::FermActWithParams;
  UnprecHamberWuLinOp* linOp(State state) const override;
};

DECLARE_FERMACT_4D(UnprecHamberWuFermAct)
} // namespace Kestrel
