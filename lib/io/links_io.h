// Reads links in double precision, site after site, as several file formats hold them behind their headers.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads the Nd link matrices of each site, row by row. `reversed` says that the file is little-endian.
void readLinks(BinaryReader& in, multi1d<LatticeColorMatrix>& u, bool reversed);
} // namespace Kestrel
