// The step that APE and HYP smearing share.
#pragma once

#include "util/gauge/staple_sums.h"

namespace Kestrel {
// The projection onto SU(3) of weight U plus the staples. sun_proj finds it in sweeps that start from U. Collective.
LatticeColorMatrix projectedLink(const LatticeColorMatrix& U, double weight, const std::vector<Staples>& staples,
                                 const Real& BlkAccu, int BlkMax);
} // namespace Kestrel
