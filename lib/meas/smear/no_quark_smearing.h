// The quark smearing that leaves the quark as it is.
#pragma once

#include <string>

namespace Kestrel::NoQuarkSmearingEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::NoQuarkSmearingEnv
