// The measurement "MULTI_PROPAGATOR": overlap propagators of several masses from one solve.
#pragma once

#include <string>

namespace Kestrel::InlineMultiPropagatorEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineMultiPropagatorEnv
