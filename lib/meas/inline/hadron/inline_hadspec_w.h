// The measurement "HADRON_SPECTRUM": correlators of mesons, currents and baryons from pairs of quark propagators.
#pragma once

#include <string>

namespace Kestrel::InlineHadSpecEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineHadSpecEnv
