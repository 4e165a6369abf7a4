// APE smearing of links.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// u_smear = the projection onto SU(3) of sm_fact u[mu] + its staples, but for those along j_decay. A link spans
// 2^bl_level sites. BlkAccu and BlkMax end the projection. Collective.
void APE_Smear(const GaugeField& u, LatticeColorMatrix& u_smear, int mu, int bl_level, const Real& sm_fact,
               const Real& BlkAccu, int BlkMax, int j_decay);

// Steps of that on the whole field, in place. The links along j_decay stay as they are.
void apeSmearLinks(GaugeField& u, int steps, const Real& sm_fact, const Real& BlkAccu, int BlkMax, int j_decay);
} // namespace Kestrel
