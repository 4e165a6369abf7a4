// The measurement "FUZZED_WILSON_LOOP".
#pragma once

#include <string>

namespace Kestrel::InlineFuzzedWilsonLoopEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineFuzzedWilsonLoopEnv
