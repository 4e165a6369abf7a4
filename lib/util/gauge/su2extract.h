// The SU(2) part of colour matrices.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Extracts the part of a colour matrix in an SU(2) subgroup: colours (0,1), (1,2) or (0,2) for su2_index 0, 1 or 2. If
// the 2x2 block there is b0 + i (b1 s1 + b2 s2 + b3 s3), with complex b and the Pauli matrices s, the four fields r
// become 2 Re(b0, b1, b2, b3).
void su2Extract(multi1d<LatticeReal>& r, const LatticeColorMatrix& source, int su2_index, const Subset& s);
} // namespace Kestrel
