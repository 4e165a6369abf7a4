// Wilson loops whose spatial sides are smeared.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Planar loops ("fuz_wlp1") and those across the diagonal of a spatial rectangle ("fuz_wlp2"), up to tmax >= 0 links
// along j_decay, after n_smear steps of APE smearing in space. Collective.
void fuzwilp(const GaugeField& u, int j_decay, int tmax, int n_smear, const Real& sm_fact, const Real& BlkAccu,
             int BlkMax, XMLWriter& xml);

// Throws std::string for the values that fuzwilp refuses.
void checkLoopLimits(int j_decay, int tmax);
} // namespace Kestrel
