// "ASQTAD": staggered quarks with fat links and the Naik term.
#pragma once

#include "actions/ferm/linop/asqtad_linop_s.h"
#include "fermact_env.h"
#include "io/members.h"
#include "stagtype_fermact.h"

namespace Kestrel {
struct AsqtadFermActParams
{
  AsqtadFermActParams() = default;
  AsqtadFermActParams(XMLReader& xml, const std::string& path) { read(xml, path, *this); }

  Real Mass = 0;
  Real u0 = 1; // the tadpole factor

  void members(Members& m)
  {
    m.required("Mass", Mass);
    m.required("u0", u0);
  }
};

class AsqtadFermAct : public EvenOddStaggeredTypeFermAct
{
public:
  using FermionAction::createState;
  AsqtadFermAct(const Handle<CreateFermState<Fermion>>& creator, const AsqtadFermActParams& param);

  AsqtadConnectState* createState(const GaugeField& u) const override;

  // Makes the fermion matrix M on a state from createState; any other state ends the run.
  AsqtadLinOp* linOp(State state) const override;
  // Makes M^dag M on a state from createState; any other state ends the run.
  AsqtadMdagM* lMdagM(State state) const override;

  const CreateFermState<Fermion>& getCreateState() const override { return *creator; }
  Real getQuarkMass() const override { return param.Mass; }

private:
  const Handle<CreateFermState<Fermion>> creator;
  const AsqtadFermActParams param;
};

DECLARE_FERMACT_STAGGERED(AsqtadFermAct)
} // namespace Kestrel
