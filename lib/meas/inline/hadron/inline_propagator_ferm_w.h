// The measurement "PROPAGATOR_FERM": the solution of a fermion action for a source of one column.
#pragma once

#include <string>

namespace Kestrel::InlinePropagatorFermEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlinePropagatorFermEnv
