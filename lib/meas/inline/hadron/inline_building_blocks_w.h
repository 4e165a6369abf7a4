// The measurement "BUILDING_BLOCKS": currents along paths of links between sequential propagators and a forward one.
#pragma once

#include <string>

namespace Kestrel::InlineBuildingBlocksEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineBuildingBlocksEnv
