// The measurement "PROPAGATOR": the solution of a fermion action for a source.
#pragma once

#include <string>

namespace Kestrel::InlinePropagatorEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlinePropagatorEnv
