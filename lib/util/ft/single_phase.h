// The phase field of one momentum.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The phase of momentum mom at every site x: exp(2 pi i sum_mu p_mu (x_mu - t_srce_mu) / L_mu), where mu takes the
// directions other than j_decay, and mom holds p_mu for each of them.
LatticeComplex singlePhase(const multi1d<int>& t_srce, const multi1d<int>& mom, int j_decay);
} // namespace Kestrel
