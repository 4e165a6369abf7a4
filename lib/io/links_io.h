// Links in double precision, site after site: how several formats hold them behind their headers.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// For each site its Nd matrices row by row. `reversed`: in little-endian order.
void readLinks(BinaryReader& in, multi1d<LatticeColorMatrix>& u, bool reversed);
} // namespace Kestrel
