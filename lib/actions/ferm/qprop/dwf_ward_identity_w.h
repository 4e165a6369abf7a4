// The axial current of Shamir's domain-wall quarks, and the identity that its divergence obeys.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// corr = the correlator of the conserved axial current along mu with the pseudoscalar density at the source. S is a
// five-dimensional propagator or one of its columns; the columns' results add up to the propagator's.
template <class T>
void dwf_conserved_axial_ps_corr(LatticeComplex& corr, const GaugeField& u, const multi1d<T>& S, int mu);

// Prints how far the axial Ward identity is from holding:
//   div A = 2 m_q |q|^2 + 2 |q_mp|^2 - 2 tr(q_src^dag q),
// where A[mu] is the correlator of the axial current along mu, q the propagator on the walls, and q_mp at the midpoint.
void check_dwf_ward_identity(const multi1d<LatticeComplex>& A, const LatticePropagator& q_src,
                             const LatticePropagator& q, const LatticePropagator& q_mp, const Real& m_q, int j_decay);
// Prints how far the axial Ward identity is from holding, with the axial current from a five-dimensional propagator S.
void check_dwf_ward_identity(const GaugeField& u, const multi1d<LatticePropagator>& S, const LatticePropagator& q_src,
                             const LatticePropagator& q, const LatticePropagator& q_mp, const Real& m_q, int j_decay);
} // namespace Kestrel
