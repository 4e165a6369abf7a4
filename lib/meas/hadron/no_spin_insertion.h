// The spin insertion "NONE": the unit matrix.
#pragma once

#include "io/members.h"

namespace Kestrel::NoSpinInsertionEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  void members(Members& m) { m.echo("SpinInsertionType", name); }
};
} // namespace Kestrel::NoSpinInsertionEnv
