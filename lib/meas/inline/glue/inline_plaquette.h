// The measurement "PLAQUETTE".
#pragma once

#include <string>

namespace Kestrel::InlinePlaquetteEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlinePlaquetteEnv
