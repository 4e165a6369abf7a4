// The measurement "POLYAKOV_LOOP".
#pragma once

#include <string>

namespace Kestrel::InlinePolyakovLoopEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlinePolyakovLoopEnv
