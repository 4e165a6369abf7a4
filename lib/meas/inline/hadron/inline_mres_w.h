// The measurement "MRES": the correlators that tell how far an action is from chiral symmetry.
#pragma once

#include <string>

namespace Kestrel::InlineMresEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineMresEnv
