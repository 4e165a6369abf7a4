/*
 * Reads and writes the parameters of the Wilson actions; the input may give Mass or Kappa, but the
 * mass alone is kept.
 */
#include "wilson_fermact_params.h"

#include "io/param_io.h"

namespace Kestrel {
Real readMass(XMLReader& group)
{
  const bool hasMass = group.count("Mass") > 0, hasKappa = group.count("Kappa") > 0;
  if (hasMass && hasKappa) abortRun("Error: found both a Kappa and a Mass tag");
  if (!hasMass && !hasKappa) abortRun("Error: neither Mass or Kappa found");
  Real value;
  read(group, hasMass ? "Mass" : "Kappa", value);
  return hasMass ? value : kappaToMass(value);
}

WilsonFermActParams::WilsonFermActParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  Mass = readMass(group);
  // AnisoParam is optional, and without it the default value of the member stays.
  if (group.count("AnisoParam") > 0) read(group, "AnisoParam", anisoParam);
}

void read(XMLReader& xml, const std::string& path, WilsonFermActParams& param)
{
  param = WilsonFermActParams(xml, path);
}

void write(XMLWriter& xml, const std::string& path, const WilsonFermActParams& param)
{
  push(xml, path);
  write(xml, "Mass", param.Mass);
  // Leaving this out when anisoP is false still gives a group that the constructor can read. A
  // group read with Kappa is written with Mass.
  if (param.anisoParam.anisoP) write(xml, "AnisoParam", param.anisoParam);
  pop(xml);
}
} // namespace Kestrel
