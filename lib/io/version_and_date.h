// What outputs and files say of the run that wrote them.
#pragma once

#include <string>

namespace Kestrel {
inline constexpr const char* version = "1.0.0"; // of the program and of the lattice library in it

std::string localDate(); // and time, now
} // namespace Kestrel
