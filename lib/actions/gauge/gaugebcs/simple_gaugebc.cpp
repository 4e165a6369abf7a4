/*
 * Reads a complex factor for each direction from the input and applies these factors to the links
 * that cross the lattice boundary. Once registerAll has entered the name in the factory,
 * createGaugeBC parses the parameters, and the new condition keeps its own const copy of the
 * factors.
 */
#include "actions/gauge/gaugebcs/simple_gaugebc.h"

#include "actions/gauge/gaugebcs/crossing_links.h"
#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"
#include "registration.h"

namespace Kestrel {
SimpleGaugeBCParams::SimpleGaugeBCParams(XMLReader& xml, const std::string& path)
{
  try {
    XMLReader group(xml, path);
    read(group, "boundary", boundary);
    // modify indexes the factors by direction, so the count must match: with Nd = 4, three factors
    // lead to abortRun.
    if (boundary.size() != Nd)
      throw "boundary needs " + std::to_string(Nd) + " factors, but has " + std::to_string(boundary.size());
  } catch (const std::string& e) {
    abortRun("Error reading XML: " + e);
  }

  WrenIO::cout << "Creating SimpleGaugeBCParams with boundary: Boundary.size = " << boundary.size() << std::endl;
  for (const Complex& factor : boundary) WrenIO::cout << factor << std::endl;
  WrenIO::cout << std::endl;
}

void SimpleGaugeBCParams::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  write(xml, "boundary", boundary);
  pop(xml);
}

void SimpleGaugeBC::modify(GaugeField& u) const
{
  // Multiplies in place, so a second call on the same links applies the factor again: -1 would
  // turn back into +1.
  for (int mu = 0; mu < Nd; ++mu) multiplyCrossingLinks(u[mu], mu, boundary[mu]);
}

namespace SimpleGaugeBCEnv {
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path)
{
  WrenIO::cout << "Factory Callback: Creating SimpleGaugeBC " << std::endl;
  return new SimpleGaugeBC(SimpleGaugeBCParams(xml, path));
}

const std::string name = "SIMPLE_GAUGEBC";
bool registerAll() { return registerKind<GaugeBCFactory, createGaugeBC>(name); }
} // namespace SimpleGaugeBCEnv
} // namespace Kestrel
