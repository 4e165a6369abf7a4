// The phase field of one momentum.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// exp(2 pi i sum_mu p_mu (x_mu - t_srce_mu) / L_mu) over the directions mu other than j_decay; mom has a component for
// each of these.
LatticeComplex singlePhase(const multi1d<int>& t_srce, const multi1d<int>& mom, int j_decay);
} // namespace Kestrel
