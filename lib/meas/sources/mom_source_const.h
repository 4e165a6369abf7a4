// The momentum source: a standing wave on the whole lattice.
#pragma once

#include "io/members.h"

namespace Kestrel::MomWallQuarkSourceConstEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  multi1d<int> mom; // in units of 2 pi / L, for all four directions
  int t_dir = -1;

  void members(Members& m);
};
} // namespace Kestrel::MomWallQuarkSourceConstEnv
