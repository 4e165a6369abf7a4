// Projection onto SU(3) by maximising a trace.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Projects w^+ onto SU(3): v becomes the element that makes Re tr(v w) largest at each site. Begins with the v that is
// given and sweeps over the SU(2) subgroups, until the mean trace changes by a fraction of at most BlkAccu or BlkMax
// sweeps are done. Collective.
void sun_proj(const LatticeColorMatrix& w, LatticeColorMatrix& v, const Real& BlkAccu, int BlkMax,
              const Subset& s = all);
} // namespace Kestrel
