// The measurement "APPLY_GAUGE_STATE": a stored gauge field in another state becomes a new stored one.
#pragma once

#include <string>

namespace Kestrel::InlineGaugeStateEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineGaugeStateEnv
