// Colour matrices from elements of an SU(2) subgroup.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// dest becomes r0 + i (r1 s1 + r2 s2 + r3 s3) in the colours of the subgroup (see su2extract.h) and 1 elsewhere.
void sunFill(LatticeColorMatrix& dest, const multi1d<LatticeReal>& r, int su2_index, const Subset& s);
} // namespace Kestrel
