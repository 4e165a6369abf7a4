// The axial current of Shamir's domain-wall quarks, and the identity that its divergence obeys.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// corr = the correlator of the current along mu with the pseudoscalar density at the source. S is the five-dimensional
// propagator, or one column of it: the propagator's is the sum over its columns.
template <class T>
void dwf_conserved_axial_ps_corr(LatticeComplex& corr, const GaugeField& u, const multi1d<T>& S, int mu);

// Prints how far div A = 2 m_q |q|^2 + 2 |q_mp|^2 - 2 tr(q_src^dag q) is from holding, for these correlators A[mu].
void check_dwf_ward_identity(const multi1d<LatticeComplex>& A, const LatticePropagator& q_src,
                             const LatticePropagator& q, const LatticePropagator& q_mp, const Real& m_q, int j_decay);
// The same from the five-dimensional propagator.
void check_dwf_ward_identity(const GaugeField& u, const multi1d<LatticePropagator>& S, const LatticePropagator& q_src,
                             const LatticePropagator& q, const LatticePropagator& q_mp, const Real& m_q, int j_decay);
} // namespace Kestrel
