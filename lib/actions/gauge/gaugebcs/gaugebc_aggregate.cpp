/*
 * Makes gauge boundary conditions from XML by name. registerAll enters the maker of each kind in
 * GaugeBCFactory, and reader looks up the name it finds in the input. Registration therefore has
 * to come before the first call of reader.
 */
#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"

#include "actions/gauge/gaugebcs/periodic_gaugebc.h"
#include "actions/gauge/gaugebcs/schr_gaugebc_kinds.h"
#include "actions/gauge/gaugebcs/simple_gaugebc.h"
#include "registration.h"

namespace Kestrel::GaugeTypeGaugeBCEnv {
bool registerAll()
{
  // Static, so that the flag outlives the call and later calls can see that the kinds are
  // registered.
  static bool registered = false;
  return registerOnce(registered, {
                                      SimpleGaugeBCEnv::registerAll,
                                      PeriodicGaugeBCEnv::registerAll,
                                      SchrTrivialGaugeBCEnv::registerAll,
                                      SchrNonPertGaugeBCEnv::registerAll,
                                      SchrCouplingGaugeBCEnv::registerAll,
                                      SchrChromoMagGaugeBCEnv::registerAll,
                                      SchrDirichletGaugeBCEnv::registerAll,
                                      SchrSFZeroGaugeBCEnv::registerAll,
                                  });
}

Handle<GaugeBC<>> reader(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  if (group.count("GaugeBC") == 0) abortRun("Error: GaugeBC group not found");
  std::string name;
  read(group, "GaugeBC/Name", name);
  // The maker gets the same group that held the name, so a kind's parameters stand beside Name
  // inside GaugeBC.
  return Handle<GaugeBC<>>(GaugeBCFactory::Instance().createObject(name, group, "GaugeBC"));
}
} // namespace Kestrel::GaugeTypeGaugeBCEnv
