// The measurement "WILSLP".
#pragma once

#include <string>

namespace Kestrel::InlineWilsonLoopEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineWilsonLoopEnv
