/*
 * Turns an input group into a creator of gauge states, or directly into a state, by looking up the
 * named kind in a factory. registerAll must run first: it registers the state kinds and also the
 * boundary conditions that their creators read.
 */
#include "actions/gauge/gaugestates/gaugestate_aggregate.h"

#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"
#include "actions/gauge/gaugestates/periodic_gaugestate.h"
#include "actions/gauge/gaugestates/simple_gaugestate.h"
#include "actions/gauge/gaugestates/stout_gaugestate.h"
#include "registration.h"

namespace Kestrel::CreateGaugeStateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      GaugeTypeGaugeBCEnv::registerAll,
                                      CreatePeriodicGaugeStateEnv::registerAll,
                                      CreateSimpleGaugeStateEnv::registerAll,
                                      CreateStoutGaugeStateEnv::registerAll,
                                  });
}

Handle<CreateGaugeState<>> reader(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  // These defaults serve an input without "GaugeState": the simple creator then reads its
  // condition from the group itself. Otherwise both name and place switch to "GaugeState".
  std::string name = CreateSimpleGaugeStateEnv::name, place = ".";
  if (group.count("GaugeState") > 0) {
    place = "GaugeState";
    read(group, "GaugeState/Name", name);
  }
  return Handle<CreateGaugeState<>>(CreateGaugeStateFactory::Instance().createObject(name, group, place));
}

GroupXML_t nullXMLGroup() { return groupOfKind("GaugeState", "Name", CreatePeriodicGaugeStateEnv::name); }

Handle<GaugeState<>> createState(const GroupXML_t& gauge_state, const GaugeField& u)
{
  // The creator lives only for this call; simple and stout states keep their own handle to the
  // condition.
  const Handle<CreateGaugeState<>> create(createFromGroup<CreateGaugeStateFactory>(gauge_state));
  return Handle<GaugeState<>>((*create)(u));
}
} // namespace Kestrel::CreateGaugeStateEnv
