// The measurement "STOCH_BARYON": baryon operators of diluted noise and its solutions, into a file.
#pragma once

#include <string>

namespace Kestrel::InlineStochBaryonEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineStochBaryonEnv
