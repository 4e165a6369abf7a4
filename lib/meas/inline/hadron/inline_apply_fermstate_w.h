// The measurement "APPLY_FERM_STATE": the links that a fermion operator sees, as a gauge field.
#pragma once

#include <string>

namespace Kestrel::InlineFermStateEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineFermStateEnv
