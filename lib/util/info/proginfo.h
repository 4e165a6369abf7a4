// The group "ProgramInfo" at the head of every output: which program made it, when, and on what lattice.
#pragma once

#include "kestrel.h"

namespace Kestrel {
inline constexpr const char* version = "1.0.0"; // of the program and of the lattice library in it

std::string localDate(); // and time, now

void proginfo(XMLWriter& xml);
} // namespace Kestrel
