// The parameters of the clover term and of the actions that have one.
#pragma once

#include "io/aniso_io.h"

namespace Kestrel {
struct CloverFermActParams
{
  CloverFermActParams() = default;
  CloverFermActParams(XMLReader& xml, const std::string& path);

  Real Mass = 0;       // in the input either "Mass" or "Kappa"
  Real clovCoeffR = 0; // for planes without the anisotropic direction; for all planes if there is none
  Real clovCoeffT = 0; // for planes with the anisotropic direction
  Real u0 = 1;         // for the record only
  AnisoParam_t anisoParam;
};
void read(XMLReader& xml, const std::string& path, CloverFermActParams& param);
void write(XMLWriter& xml, const std::string& path, const CloverFermActParams& param); // without the anisotropy
} // namespace Kestrel
