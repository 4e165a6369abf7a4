// The quark displacement by some hops along one direction.
#pragma once

#include "kestrel.h"

namespace Kestrel::SimpleQuarkDisplacementEnv {
struct Params
{
  int disp_length = 0; // a negative one goes backward
  int disp_dir = 0;
};
void read(XMLReader& xml, const std::string& path, Params& param);
void write(XMLWriter& xml, const std::string& path, const Params& param); // with the group's "DisplacementType"

extern const std::string name;
bool registerAll();
} // namespace Kestrel::SimpleQuarkDisplacementEnv
