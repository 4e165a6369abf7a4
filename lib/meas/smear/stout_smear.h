// Stout smearing of links with one weight for all staples.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// u_smear = exp(Q) u[mu], Q the traceless anti-Hermitian part of sm_fact (staples along smear_dirs) u[mu]^+.
// Collective.
void stout_smear(LatticeColorMatrix& u_smear, const GaugeField& u, int mu, const Real& sm_fact,
                 const multi1d<bool>& smear_dirs);

// Steps of that on the links of all smear_dirs, in place.
void stoutSmearLinks(GaugeField& u, int steps, const Real& sm_fact, const multi1d<bool>& smear_dirs);
} // namespace Kestrel
