// The measurement "STOCH_MESON": meson operators of diluted noise and its solutions, into a file.
#pragma once

#include <string>

namespace Kestrel::InlineStochMesonEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineStochMesonEnv
