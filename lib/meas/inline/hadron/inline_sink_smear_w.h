// The measurement "SINK_SMEAR": a propagator with its sink end smeared.
#pragma once

#include <string>

namespace Kestrel::InlineSinkSmearEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineSinkSmearEnv
