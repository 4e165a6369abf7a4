// The axial current of Shamir's domain-wall quarks, and the identity that its divergence obeys.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// corr = the correlator of the current along mu with the pseudoscalar density at the source, for one column psi of the
// five-dimensional propagator. A propagator's is the sum over its columns.
void dwf_conserved_axial_ps_corr(LatticeComplex& corr, const GaugeField& u, const multi1d<LatticeFermion>& psi, int mu);

// Prints how far div A = 2 m_q |q|^2 + 2 |q_mp|^2 - 2 tr(q_src^dag q) is from holding, for those sums A[mu].
void check_dwf_ward_identity(const multi1d<LatticeComplex>& A, const LatticePropagator& q_src,
                             const LatticePropagator& q, const LatticePropagator& q_mp, const Real& m_q, int j_decay);
} // namespace Kestrel
