/*
 * Reads the parameters of the transfer-matrix kernel, with those of its inner solve, and makes the
 * operator from them.
 */
#include "unprec_dwftransf_fermact_w.h"

#include "wilson_fermact_params.h"

namespace Kestrel {
// The function try block also covers the initialisers of the members. Its handler has to end the
// run, since reaching its end would rethrow the exception.
UnprecDWFTransfFermActParams::UnprecDWFTransfFermActParams(XMLReader& xml, const std::string& path)
try {
  XMLReader group(xml, path);
  Mass = readMass(group);
  read(group, "b5", b5);
  read(group, "c5", c5);
  read(group, "RsdCG", invParam.RsdCG);
  read(group, "MaxCG", invParam.MaxCG);
  checkRsdCG(invParam.RsdCG);
} catch (const std::string& e) {
  abortRun("Caught exception reading XML " + e);
}

void read(XMLReader& xml, const std::string& path, UnprecDWFTransfFermActParams& param)
{
  param = UnprecDWFTransfFermActParams(xml, path);
}

UnprecDWFTransfLinOp* UnprecDWFTransfFermAct::linOp(State state) const
{
  // The unique_ptr owns the operator until create() has succeeded, so an exception there does not
  // leak it.
  auto M = std::make_unique<UnprecDWFTransfLinOp>();
  M->create(state, param.Mass, param.b5, param.c5, param.invParam);
  return M.release();
}

DEFINE_FERMACT_4D(UnprecDWFTransfFermAct, UnprecDWFTransfFermActParams, "UNPRECONDITIONED_DWFTRANSF")
} // namespace Kestrel
