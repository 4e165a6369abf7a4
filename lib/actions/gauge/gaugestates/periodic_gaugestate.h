// The gauge state of links as they are.
#pragma once

#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "actions/gauge/gaugestates/simple_gaugestate.h"

namespace Kestrel {
class PeriodicGaugeState : public SimpleGaugeState<>
{
public:
  // Makes a new condition for this state, so getBC on the state and getBC on its creator return
  // different objects.
  explicit PeriodicGaugeState(const GaugeField& u) : SimpleGaugeState(Handle<GaugeBC<>>(new PeriodicGaugeBC), u) {}
};

class CreatePeriodicGaugeState : public CreateSimpleGaugeState<>
{
public:
  // This condition serves the creator's own getBC; the operator below does not pass it on to the
  // states.
  CreatePeriodicGaugeState() : CreateSimpleGaugeState(Handle<GaugeBC<>>(new PeriodicGaugeBC)) {}

  // Overrides the base so that callers get a PeriodicGaugeState, not a plain SimpleGaugeState.
  PeriodicGaugeState* operator()(const GaugeField& u) const override { return new PeriodicGaugeState(u); }
};

namespace CreatePeriodicGaugeStateEnv {
extern const std::string name;
CreateGaugeState<>* createCreator(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace CreatePeriodicGaugeStateEnv
} // namespace Kestrel
