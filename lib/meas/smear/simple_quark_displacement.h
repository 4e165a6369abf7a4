// The quark displacement by some hops along one direction.
#pragma once

#include "io/members.h"

namespace Kestrel::SimpleQuarkDisplacementEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  int disp_length = 0; // a negative one goes backward
  int disp_dir = 0;

  void members(Members& m)
  {
    m.echo("DisplacementType", name);
    m.required("disp_length", disp_length);
    m.required("disp_dir", disp_dir);
  }
};
} // namespace Kestrel::SimpleQuarkDisplacementEnv
