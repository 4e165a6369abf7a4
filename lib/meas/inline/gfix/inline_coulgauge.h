// The measurement "COULOMB_GAUGEFIX".
#pragma once

#include <string>

namespace Kestrel::InlineCoulGaugeEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineCoulGaugeEnv
