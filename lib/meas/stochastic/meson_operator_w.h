// Meson operators between the dilutions of two quark lines.
#pragma once

#include "meas/stochastic/operator_records.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// Computes meson operators: the sum of eta_i^+ Gamma(g) psi_j over slice t_source[i], for each gamma matrix g, noise
// field i, solution j and momentum. On other slices they are 0. Collective, with one global sum. Only the primary node
// gets the result.
multi1d<MesonOperator_t::MesonOperatorInsertion_t> mesonInsertions(const std::vector<LatticeFermion>& eta,
                                                                   const std::vector<int>& t_source,
                                                                   const std::vector<LatticeFermion>& psi,
                                                                   const SftMom& phases);
} // namespace Kestrel
