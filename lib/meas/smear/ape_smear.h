// APE smearing of links.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// One step of APE smearing for the links in direction mu: u_smear is the projection onto SU(3) of sm_fact u[mu] + its
// staples, without those along j_decay. A link spans 2^bl_level sites. BlkAccu and BlkMax end the projection.
// Collective.
void APE_Smear(const GaugeField& u, LatticeColorMatrix& u_smear, int mu, int bl_level, const Real& sm_fact,
               const Real& BlkAccu, int BlkMax, int j_decay);

// Smears the whole gauge field in place by steps of APE smearing. The links along j_decay stay as they are. Collective.
void apeSmearLinks(GaugeField& u, int steps, const Real& sm_fact, const Real& BlkAccu, int BlkMax, int j_decay);
} // namespace Kestrel
