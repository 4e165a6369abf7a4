// Wilson loops whose spatial sides are smeared.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Writes Wilson loops whose spatial links have had n_smear steps of APE smearing: planar loops ("fuz_wlp1") and loops
// across the diagonal of a spatial rectangle ("fuz_wlp2"), with up to tmax >= 0 links along j_decay. Collective.
void fuzwilp(const GaugeField& u, int j_decay, int tmax, int n_smear, const Real& sm_fact, const Real& BlkAccu,
             int BlkMax, XMLWriter& xml);

// Throws std::string unless j_decay is a direction and tmax is not negative.
void checkLoopLimits(int j_decay, int tmax);
} // namespace Kestrel
