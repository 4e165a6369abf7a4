// The names of the files of building blocks, from a pattern in the manner of printf.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Makes the name of a file of building blocks from a pattern and the inserted momentum q. %c and %d (or %i) stand for
// the sign and the size of q[2], then of q[1], then of q[0]; the last ones may be missing. Flags, a width and a
// precision in digits are allowed, %% is a per cent sign. Any other pattern throws std::string.
std::string blockFileName(const std::string& pattern, const multi1d<int>& q);

// Makes the names of the files of building blocks, one for each momentum: names[0][momentum], as BuildingBlocks() takes
// them for a single backward propagator. Throws std::string if two are equal.
multi2d<std::string> blockFileNames(const std::string& pattern, const SftMom& phases);
} // namespace Kestrel
