// The measurement "MAKE_SOURCE": a quark source from a gauge field.
#pragma once

#include <string>

namespace Kestrel::InlineMakeSourceEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineMakeSourceEnv
