// Reads fermions in the Smew format: the even sites, then the odd ones, and nothing else.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads a fermion from a file. One that ends too soon ends the run.
void readSmewFerm(LatticeFermion& q, const std::string& file);
} // namespace Kestrel
