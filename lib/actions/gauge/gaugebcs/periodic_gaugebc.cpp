/*
 * Makes the periodic boundary condition for the factory; it has no parameters, so the maker
 * ignores the XML it is given.
 */
#include "actions/gauge/gaugebcs/periodic_gaugebc.h"

#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"
#include "registration.h"

namespace Kestrel::PeriodicGaugeBCEnv {
GaugeBC<>* createGaugeBC(XMLReader&, const std::string&)
{
  WrenIO::cout << "GaugeBC Callback: Creating PeriodicGaugeBC " << std::endl;
  return new PeriodicGaugeBC;
}

const std::string name = "PERIODIC_GAUGEBC";
bool registerAll() { return registerKind<GaugeBCFactory, createGaugeBC>(name); }
} // namespace Kestrel::PeriodicGaugeBCEnv
