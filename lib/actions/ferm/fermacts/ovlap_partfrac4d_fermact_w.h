// "OVERLAP_PARTIAL_FRACTION_4D": the overlap action whose sign function is a sum of poles, and exact on low modes.
#pragma once

#include "actions/ferm/fermacts/fermact_env.h"
#include "actions/ferm/fermacts/overlap_fermact_base_w.h"
#include "actions/ferm/linop/sign_function.h"
#include "io/enum_io/enum_coefftype_io.h"

namespace Kestrel {
struct OvlapPartFrac4DFermActParams
{
  OvlapPartFrac4DFermActParams() = default;
  OvlapPartFrac4DFermActParams(XMLReader& xml, const std::string& path); // what is wrong ends the run

  Real Mass = 0, AuxMass = 0; // of the quark, and of the kernel, which the action finds in AuxFermAct
  int RatPolyDeg = 0, RatPolyDegPrecond = 0;
  int ReorthFreq = 10;
  CoeffType ApproximationType = COEFF_TYPE_ZOLOTAREV;
  Real ApproxMin = 0, ApproxMax = 0; // the range of the kernel's |eigenvalues| without its low modes
  Real RsdCG = 0;
  int MaxCG = 0;
  OverlapInnerSolverType SolverType = OVERLAP_INNER_CG_SINGLE_PASS;
  bool IsChiral = false;
  std::string AuxFermAct; // XML text of the kernel's element
};
void read(XMLReader& xml, const std::string& path, OvlapPartFrac4DFermActParams& param);
void write(XMLWriter& xml, const std::string& path, const OvlapPartFrac4DFermActParams& param);

class OvlapPartFrac4DFermAct : public OverlapFermActBase
{
public:
  using OverlapFermActBase::lMdagM;
  OvlapPartFrac4DFermAct(const Handle<FermBC<LatticeFermion>>& fbc, const OvlapPartFrac4DFermActParams& params);

  OvlapPartFrac4DFermAct* clone() const override { return new OvlapPartFrac4DFermAct(*this); }
  Real getQuarkMass() const override { return params.Mass; }
  bool isChiral() const override { return params.IsChiral; }

  // Makes an EigenConnectState, the only kind of state that this action's operators take.
  FermState<LatticeFermion>* createState(const GaugeField& u) const override;
  FermState<LatticeFermion>* createState(const GaugeField& u, XMLReader& xml, const std::string&) const override;
  const CreateFermState<LatticeFermion>& getCreateState() const override { return *creator; }

  UnprecLinearOperator<LatticeFermion>* unprecLinOp(State state, const Real& m) const override;
  DiffLinearOperator<LatticeFermion>* lMdagM(State state, Chirality chirality) const override;
  Operator* lgamma5epsH(State state) const override;
  Operator* lgamma5epsHPrecondition(State state) const override;
  Operator* linOpPrecondition(State state) const override;
  Operator* lMdagMPrecondition(State state) const override;
  // Makes D^dag D for a preconditioner: on vectors of one chirality, with a cruder sign function. For CH_NONE, it makes
  // the ordinary D^dag D, as lMdagM() does.
  Operator* lMdagMPrecondition(State state, Chirality chirality) const override;

private:
  enum Use { EXACT, PRECONDITIONER };
  // Returns the sign function of the kernel, exact or for a preconditioner. The state has to be an EigenConnectState.
  SignFunction signFunction(State state, Use use) const;
  SignFunction signFunction(State state, Use use, const std::string& maker) const;

  Handle<FermBC<LatticeFermion>> fbc;
  Handle<CreateFermState<LatticeFermion>> creator;
  Handle<UnprecWilsonTypeFermAct<LatticeFermion>> kernel;
  OvlapPartFrac4DFermActParams params;
};

DECLARE_FERMACT_4D(OvlapPartFrac4DFermAct)
} // namespace Kestrel
