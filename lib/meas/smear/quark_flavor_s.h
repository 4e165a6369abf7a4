// The displacements "..._STAG_FLAV": taste operators on staggered propagators.
#pragma once

#include "io/members.h"

namespace Kestrel::StaggeredQuarkFlavorOpEnv {
bool registerAll();

// Of an operator with none, one or two directions: "mu" and "nu".
template <int indices> struct FlavorParams
{
  std::string DisplacementType;
  std::array<int, indices> dirs{};

  void members(Members& m);
};
using Params = FlavorParams<0>;
using ParamsOneIndex = FlavorParams<1>;
using ParamsTwoIndex = FlavorParams<2>;
} // namespace Kestrel::StaggeredQuarkFlavorOpEnv
