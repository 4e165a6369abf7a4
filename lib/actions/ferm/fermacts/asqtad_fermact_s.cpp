/*
 * Makes the state and the operators of a staggered action out of a gauge field. createState
 * prepares all three sets of links, and linOp and lMdagM then add only the mass.
 */
#include "asqtad_fermact_s.h"

#include "actions/ferm/linop/asqtad_links_s.h"
#include "util/gauge/stag_phases_s.h"

namespace Kestrel {
AsqtadFermAct::AsqtadFermAct(const Handle<CreateFermState<Fermion>>& creator, const AsqtadFermActParams& param)
    : creator(creator), param(param)
{
  if (toDouble(param.u0) == 0) abortRun("ASQTAD: u0 must not be 0");
}

AsqtadConnectState* AsqtadFermAct::createState(const GaugeField& u) const
{
  GaugeField links = u, fat(Nd), triple(Nd);
  getFermBC().modify(links);
  // The phases go in before the smearing, so the fat and the triple links are both built from
  // links that already carry them.
  for (int mu = 0; mu < Nd; ++mu) links[mu] *= StagPhases::alpha(mu);
  Fat7_Links(links, fat, param.u0);
  Triple_Links(links, triple, param.u0);
  return new AsqtadConnectState(creator->getFermBC(), std::move(links), std::move(fat), std::move(triple));
}

AsqtadLinOp* AsqtadFermAct::linOp(State state) const
{
  return new AsqtadLinOp(state.cast<AsqtadConnectStateBase>(), param.Mass);
}

AsqtadMdagM* AsqtadFermAct::lMdagM(State state) const
{
  return new AsqtadMdagM(state.cast<AsqtadConnectStateBase>(), param.Mass);
}
} // namespace Kestrel
