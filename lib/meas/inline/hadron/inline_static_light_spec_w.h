// The measurement "STATIC_LIGHT_SPECTRUM": mesons, baryons and pairs of mesons with static quarks.
#pragma once

#include <string>

namespace Kestrel::InlineStaticLightSpecEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineStaticLightSpecEnv
