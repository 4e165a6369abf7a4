// Colour matrices from elements of an SU(2) subgroup.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Puts r0 + i (r1 s1 + r2 s2 + r3 s3), with the Pauli matrices s, into two colours of dest, and 1 into the third. The
// colours are (0,1), (1,2) or (0,2) for su2_index 0, 1 or 2.
void sunFill(LatticeColorMatrix& dest, const multi1d<LatticeReal>& r, int su2_index, const Subset& s);
} // namespace Kestrel
