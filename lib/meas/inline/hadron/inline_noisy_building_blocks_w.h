// The measurement "NOISY_BUILDING_BLOCKS": currents along paths of links between a noisy source and its solution.
#pragma once

#include <string>

namespace Kestrel::InlineNoisyBuildingBlocksEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineNoisyBuildingBlocksEnv
