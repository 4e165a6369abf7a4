// Hypercubic smearing: a link is smeared within the hypercubes that touch it.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// One step of HYP smearing, in three levels: alpha1 weighs the staples of the last, alpha3 those of the first. BlkAccu
// and BlkMax end each projection onto SU(3). u_hyp is another field than u. Collective.
void Hyp_Smear(const GaugeField& u, GaugeField& u_hyp, const Real& alpha1, const Real& alpha2, const Real& alpha3,
               const Real& BlkAccu, int BlkMax);

// One step of HYP smearing within the slices across j_decay, in two levels. The links along j_decay are copied; alpha1
// has no effect. Collective.
void Hyp_Smear3d(const GaugeField& u, GaugeField& u_hyp, const Real& alpha1, const Real& alpha2, const Real& alpha3,
                 const Real& BlkAccu, int BlkMax, int j_decay);
} // namespace Kestrel
