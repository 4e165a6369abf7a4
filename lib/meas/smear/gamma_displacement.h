// The quark displacement "GAMMA_INSERTION": a product of gamma matrices from the left.
#pragma once

#include "io/members.h"

namespace Kestrel::GammaDisplacementEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  int gamma = 0;

  void members(Members& m)
  {
    m.required("gamma", gamma);
    if (gamma < 0 || gamma >= Ns * Ns) throw "gamma should be from 0 to 15 but is " + std::to_string(gamma);
  }
};
} // namespace Kestrel::GammaDisplacementEnv
