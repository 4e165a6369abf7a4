// The step that APE and HYP smearing share.
#pragma once

#include "util/gauge/staple_sums.h"

namespace Kestrel {
// The projection onto SU(3) of weight U + staples, by the sweeps of sun_proj from U on. Collective.
LatticeColorMatrix projectedLink(const LatticeColorMatrix& U, double weight, const std::vector<Staples>& staples,
                                 const Real& BlkAccu, int BlkMax);
} // namespace Kestrel
