// Hypercubic smearing: a link is smeared within the hypercubes that touch it.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Smears all links by one step of HYP smearing. Its three levels weigh their staples with alpha3, then alpha2, then
// alpha1. Each projection onto SU(3) stops at a relative change of BlkAccu, or after BlkMax sweeps. u_hyp is another
// field than u. Collective.
void Hyp_Smear(const GaugeField& u, GaugeField& u_hyp, const Real& alpha1, const Real& alpha2, const Real& alpha3,
               const Real& BlkAccu, int BlkMax);

// One step of HYP smearing within the slices across j_decay, in two levels. The links along j_decay are copied; alpha1
// has no effect. Collective.
void Hyp_Smear3d(const GaugeField& u, GaugeField& u_hyp, const Real& alpha1, const Real& alpha2, const Real& alpha3,
                 const Real& BlkAccu, int BlkMax, int j_decay);
} // namespace Kestrel
