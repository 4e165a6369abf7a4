// The SU(2) part of colour matrices.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Subgroup 0, 1, 2 lies in the colours (0,1), (1,2), (0,2). For the block b0 + i (b1 s1 + b2 s2 + b3 s3) there, r
// becomes 2 (b0, b1, b2, b3); other parts of the block drop out. r holds four fields.
void su2Extract(multi1d<LatticeReal>& r, const LatticeColorMatrix& source, int su2_index, const Subset& s);
} // namespace Kestrel
