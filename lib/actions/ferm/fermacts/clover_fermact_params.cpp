/*
 * Reads and writes the clover parameters, with one coefficient for an isotropic lattice and two
 * for an anisotropic one.
 */
#include "clover_fermact_params.h"

#include "wilson_fermact_params.h"

namespace Kestrel {
CloverFermActParams::CloverFermActParams(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  Mass = readMass(group);
  // Kappa is read here only to be printed; the mass is already set by readMass.
  if (group.count("Kappa") > 0) {
    Real Kappa;
    read(group, "Kappa", Kappa);
    WrenIO::cout << "Kappa is " << Kappa << "  Mass is " << Mass << std::endl;
  }
  if (group.count("u0") > 0)
    read(group, "u0", u0);
  else
    WrenIO::cout << "u0 is " << u0 << std::endl;
  // This has to come before the coefficients, since anisoP decides which elements are read below.
  if (group.count("AnisoParam") > 0) read(group, "AnisoParam", anisoParam);

  if (anisoParam.anisoP) {
    read(group, "clovCoeffR", clovCoeffR);
    read(group, "clovCoeffT", clovCoeffT);
    return;
  }
  read(group, "clovCoeff", clovCoeffR);
  // A clovCoeff of 1.2 thus sets both coefficients to 1.2, as if the two had been given
  // separately.
  clovCoeffT = clovCoeffR;
  for (const char* label : {"clovCoeff=", "clovCoeffR=", "clovCOeffT="})
    WrenIO::cout << label << clovCoeffR << std::endl;
}

void read(XMLReader& xml, const std::string& path, CloverFermActParams& param)
{
  param = CloverFermActParams(xml, path);
}

void write(XMLWriter& xml, const std::string& path, const CloverFermActParams& param)
{
  push(xml, path);
  write(xml, "Mass", param.Mass);
  write(xml, "u0", param.u0);
  write(xml, param.anisoParam.anisoP ? "clovCoeffR" : "clovCoeff", param.clovCoeffR);
  if (param.anisoParam.anisoP) write(xml, "clovCoeffT", param.clovCoeffT);
  pop(xml);
}
} // namespace Kestrel
