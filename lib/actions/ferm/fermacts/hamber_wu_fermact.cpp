/*
 * Reads the parameters of the Hamber-Wu action and makes its operator from them and a state.
 */
#include "hamber_wu_fermact.h"

#include "wilson_fermact_params.h"

namespace Kestrel {
UnprecHamberWuFermActParams::UnprecHamberWuFermActParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  Mass = readMass(group);
  read(group, "u0", u0);
  // Checked while reading, because the links are later divided by u0.
  if (toDouble(u0) == 0) abortRun(UnprecHamberWuFermActEnv::name + ": u0 must not be 0");
  if (group.count("AnisoParam") > 0) read(group, "AnisoParam", anisoParam);
}

void read(XMLReader& xml, const std::string& path, UnprecHamberWuFermActParams& param)
{
  param = UnprecHamberWuFermActParams(xml, path);
}

UnprecHamberWuLinOp* UnprecHamberWuFermAct::linOp(State state) const
{
  // An anisotropic group is read without complaint and refused only here, which also catches
  // parameters that were filled in by hand.
  if (param.anisoParam.anisoP) abortRun("UnprecHamberWuFermAct::linOp - currently no aniso support");
  return new UnprecHamberWuLinOp(state, param.Mass, param.u0);
}

DEFINE_FERMACT_4D(UnprecHamberWuFermAct, UnprecHamberWuFermActParams, "UNPRECONDITIONED_HAMBER-WU")
} // namespace Kestrel
