// Stout smearing of links with one weight for all staples.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// One step of stout smearing for the links in direction mu: u_smear = exp(Q) u[mu], where Q is the traceless
// anti-Hermitian part of sm_fact (staples along smear_dirs) u[mu]^+. Collective.
void stout_smear(LatticeColorMatrix& u_smear, const GaugeField& u, int mu, const Real& sm_fact,
                 const multi1d<bool>& smear_dirs);

// Smears the links of all smear_dirs in place, by steps of stout smearing. Collective.
void stoutSmearLinks(GaugeField& u, int steps, const Real& sm_fact, const multi1d<bool>& smear_dirs);
} // namespace Kestrel
