// The anisotropy of a lattice action.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct AnisoParam_t
{
  bool anisoP = false;
  int t_dir = 3;   // the anisotropic direction
  Real xi_0 = 1.0; // the bare anisotropy
  Real nu = 1.0;
};

void read(XMLReader& xml, const std::string& path, AnisoParam_t& param);
void write(XMLWriter& xml, const std::string& path, const AnisoParam_t& param);
} // namespace Kestrel
