// The program's version and the date, as they stand in outputs and files.
#pragma once

#include <string>

namespace Kestrel {
inline constexpr const char* version = "1.0.0"; // of the program and of the lattice library in it

std::string localDate(); // the date and time of now
} // namespace Kestrel
