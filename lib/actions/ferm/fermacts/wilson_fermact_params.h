// The parameters of the Wilson actions.
#pragma once

#include "io/aniso_io.h"

namespace Kestrel {
struct WilsonFermActParams
{
  WilsonFermActParams() = default;
  WilsonFermActParams(XMLReader& xml, const std::string& path);

  Real Mass = 0; // in the input either "Mass" or "Kappa"
  AnisoParam_t anisoParam;
};
void read(XMLReader& xml, const std::string& path, WilsonFermActParams& param);
void write(XMLWriter& xml, const std::string& path, const WilsonFermActParams& param);

// Reads the mass from a group that holds either "Mass" or "Kappa". With both or neither the run ends.
Real readMass(XMLReader& group);
} // namespace Kestrel
