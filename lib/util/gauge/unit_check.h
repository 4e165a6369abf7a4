// Whether a gauge field lies in SU(3).
#pragma once

#include "kestrel.h"

namespace Kestrel {
// A link further than 1e-5 from SU(3) ends the run. Collective.
void unitarityCheck(const multi1d<LatticeColorMatrix>& u);
} // namespace Kestrel
