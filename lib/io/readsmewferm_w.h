// Reads fermions in the Smew format: the even sites, then the odd ones, and nothing else.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads a fermion from a file in the Smew format. A failure, such as a file that is too short, ends the run.
void readSmewFerm(LatticeFermion& q, const std::string& file);
} // namespace Kestrel
