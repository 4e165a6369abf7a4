// The names of the files of building blocks, from a pattern in the manner of printf.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// The pattern's conversions are, in this order, %c and %d (or %i) for the sign and the size of q[2], of q[1] and of
// q[0]; the last ones may be missing. They may have flags, a width and a precision in digits; %% is a per cent sign.
// Any other pattern throws std::string.
std::string blockFileName(const std::string& pattern, const multi1d<int>& q);

// One row, of a name for each momentum. Equal names throw std::string too.
multi2d<std::string> blockFileNames(const std::string& pattern, const SftMom& phases);
} // namespace Kestrel
