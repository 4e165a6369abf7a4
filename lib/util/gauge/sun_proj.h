// Projection onto SU(3) by maximising a trace.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// From v on, the element of SU(3) that makes Re tr(v w) largest at each site: the projection of the adjoint of w.
// Sweeps over the SU(2) subgroups go on until the mean trace changes by a fraction of at most BlkAccu, or BlkMax are
// done. Collective.
void sun_proj(const LatticeColorMatrix& w, LatticeColorMatrix& v, const Real& BlkAccu, int BlkMax,
              const Subset& s = all);
} // namespace Kestrel
