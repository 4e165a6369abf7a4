/*
 * Registers the creator of periodic gauge states under its name; the reader and path go unused,
 * since this kind takes no parameters.
 */
#include "actions/gauge/gaugestates/periodic_gaugestate.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "registration.h"

namespace Kestrel::CreatePeriodicGaugeStateEnv {
CreateGaugeState<>* createCreator(XMLReader&, const std::string&) { return new CreatePeriodicGaugeState; }

const std::string name = "PERIODIC_GAUGE_STATE";
bool registerAll() { return registerKind<CreateGaugeStateFactory, createCreator>(name); }
} // namespace Kestrel::CreatePeriodicGaugeStateEnv
