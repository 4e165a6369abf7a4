// "STAG_TO_WILS": a staggered propagator as one of naive quarks with four spins, for the Wilson-type contractions.
#pragma once

#include <string>

namespace Kestrel::InlineStagToWilsEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineStagToWilsEnv
