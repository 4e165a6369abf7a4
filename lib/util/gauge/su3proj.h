// One step of a projection onto SU(3), within an SU(2) subgroup.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// u becomes g u, with the g of the subgroup (see su2extract.h) that makes Re tr(g u w) largest at each site.
void su3proj(LatticeColorMatrix& u, const LatticeColorMatrix& w, int su2_index, const Subset& s = all);
} // namespace Kestrel
