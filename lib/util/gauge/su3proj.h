// One step of a projection onto SU(3), within an SU(2) subgroup.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Replaces u by g u, where g is the element of an SU(2) subgroup that makes Re tr(g u w) largest at each site. The
// subgroup lies in colours (0,1), (1,2) or (0,2) for su2_index 0, 1 or 2.
void su3proj(LatticeColorMatrix& u, const LatticeColorMatrix& w, int su2_index, const Subset& s = all);
} // namespace Kestrel
