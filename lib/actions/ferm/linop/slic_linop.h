// The SLIC fermion matrix: the clover one with its clover term on stout-smeared links and its hops on the thin ones.
#pragma once

#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/ferm/fermstates/stout_fermstate.h"
#include "clover_linop.h"

namespace Kestrel {
// The even-odd SLIC operator: a clover term on stout-smeared links, hops along unsmeared ones. Its forces are
// derivatives by the unsmeared links, SLICFermState::getUnsmearedLinks().
class EvenOddPrecSLICLinOp : public EvenOddPrecCloverLinOp
{
public:
  EvenOddPrecSLICLinOp(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param)
  {
    create(state, param);
  }
  // Sets the operator up for a SLICFermState. Any other state ends the run.
  void create(Handle<FermState<LatticeFermion>> given, const CloverFermActParams& param)
  {
    state = given.cast<SLICFermState<LatticeFermion>>();
    const Handle<FermState<LatticeFermion>> thinState(
        new SimpleFermState<LatticeFermion>(state->getFermBC(), state->getUnsmearedLinks()));
    EvenOddPrecCloverLinOp::create(state, thinState, param);
  }

private:
  void fromCloverLinks(GaugeField& F) const override { state->fatForceToThin(GaugeField(F), F); }
  void fromHoppingLinks(GaugeField& F) const override
  {
    getFermBC().modify(F);
    getFermBC().zero(F);
  }

  Handle<SLICFermState<LatticeFermion>> state;
};
} // namespace Kestrel
