// The step that APE and HYP smearing share.
#pragma once

#include "util/gauge/staple_sums.h"

namespace Kestrel {
// Projects weight * U plus the staples onto SU(3), by sun_proj() in sweeps that start from U. Collective.
LatticeColorMatrix projectedLink(const LatticeColorMatrix& U, double weight, const std::vector<Staples>& staples,
                                 const Real& BlkAccu, int BlkMax);
} // namespace Kestrel
