// The noise in a stochastic source, and the components over which it is diluted.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum VolSrc {
  Z2NOISE = 0,
  GAUSSIAN = 1,
  T_DILUTE_GAUSS = 2,
  C_DILUTE_GAUSS = 3,
  P_DILUTE_GAUSS = 4,
  CT_DILUTE_GAUSS = 5,
  CP_DILUTE_GAUSS = 6,
  PT_DILUTE_GAUSS = 7,
  MOD_T_DILUTE_GAUSS = 8,
  CORNER_DILUTE_GAUSS = 9,
  COR_DBL_T_DILUTE_GAUSS = 10,
  COR_MOD_DBL_T_DILUTE_GAUSS = 11,
  C_MOD_T_DILUTE_GAUSS = 12
};

namespace StochSrcEnv {
extern const std::string typeIDString;
extern const bool registered;
bool registerAll();
} // namespace StochSrcEnv

void read(XMLReader& xml, const std::string& path, VolSrc& value);
void write(XMLWriter& xml, const std::string& path, const VolSrc& value);
} // namespace Kestrel
