// The names of the files of building blocks, from a pattern in the manner of printf.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Makes the name of a file of building blocks from a pattern and the inserted momentum q. For q = (-2, 0, 1), the
// pattern "qz%c%d_qy%c%d_qx%c%d" gives "qz+1_qy+0_qx-2". Throws std::string for other conversions or another order.
std::string blockFileName(const std::string& pattern, const multi1d<int>& q);

// Makes the names of the files of building blocks, one for each momentum: names[0][momentum], as BuildingBlocks() takes
// them for a single backward propagator. Throws std::string if two are equal.
multi2d<std::string> blockFileNames(const std::string& pattern, const SftMom& phases);
} // namespace Kestrel
