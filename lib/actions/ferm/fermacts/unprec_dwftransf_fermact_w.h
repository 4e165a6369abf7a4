// "UNPRECONDITIONED_DWFTRANSF": the kernel of a domain wall's transfer matrix as a four-dimensional action.
#pragma once

#include "actions/ferm/linop/unprec_dwftransf_linop_w.h"
#include "fermact.h"

namespace Kestrel {
struct UnprecDWFTransfFermActParams
{
  UnprecDWFTransfFermActParams() = default;
  UnprecDWFTransfFermActParams(XMLReader& xml, const std::string& path);

  Real Mass = 0; // in the input either "Mass" or "Kappa"
  Real b5 = 0, c5 = 0;
  SysSolverCGParams invParam; // of the solve in every application
};
void read(XMLReader& xml, const std::string& path, UnprecDWFTransfFermActParams& param);

class UnprecDWFTransfFermAct : public UnprecWilsonTypeFermAct<LatticeFermion>
{
public:
  UnprecDWFTransfFermAct(const Handle<CreateFermState<LatticeFermion>>& creator,
                         const UnprecDWFTransfFermActParams& param)
      : creator(creator), param(param)
  {
  }
  UnprecDWFTransfLinOp* linOp(State state) const override;
  LinearOperator<LatticeFermion>* hermitianLinOp(State state) const override; // gamma5 M
  const CreateFermState<LatticeFermion>& getCreateState() const override { return *creator; }

private:
  const Handle<CreateFermState<LatticeFermion>> creator;
  const UnprecDWFTransfFermActParams param;
};

namespace UnprecDWFTransfFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace UnprecDWFTransfFermActEnv
} // namespace Kestrel
