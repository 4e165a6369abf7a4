// APE smearing of links.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Smears the links in direction mu by one step of APE smearing: u_smear is the projection onto SU(3) of sm_fact u[mu]
// plus its staples, without those along j_decay. Links are 2^bl_level sites long. The projection stops at a relative
// change of BlkAccu, or after BlkMax sweeps. Collective.
void APE_Smear(const GaugeField& u, LatticeColorMatrix& u_smear, int mu, int bl_level, const Real& sm_fact,
               const Real& BlkAccu, int BlkMax, int j_decay);

// Smears the whole gauge field in place by steps of APE smearing. The links along j_decay stay as they are. Collective.
void apeSmearLinks(GaugeField& u, int steps, const Real& sm_fact, const Real& BlkAccu, int BlkMax, int j_decay);
} // namespace Kestrel
