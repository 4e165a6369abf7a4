/*
 * Registers the creator of unsmeared states with a boundary condition. The condition is read at
 * the creator's own path, so both are described in the same group.
 */
#include "actions/gauge/gaugestates/simple_gaugestate.h"

#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"
#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "registration.h"

namespace Kestrel::CreateSimpleGaugeStateEnv {
CreateGaugeState<>* createCreator(XMLReader& xml, const std::string& path)
{
  return new CreateSimpleGaugeState<>(GaugeTypeGaugeBCEnv::reader(xml, path));
}

const std::string name = "SIMPLE_GAUGE_STATE";
bool registerAll() { return registerKind<CreateGaugeStateFactory, createCreator>(name); }
} // namespace Kestrel::CreateSimpleGaugeStateEnv
