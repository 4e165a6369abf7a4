// The quark displacement that leaves the quark where it is.
#pragma once

#include <string>

namespace Kestrel::NoQuarkDisplacementEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::NoQuarkDisplacementEnv
