// Transported copies of quark fields, and the covariant derivatives made of them. Collective.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Carries the quark field chi along `length` links in direction dir, backward for a negative length, and returns the
// field U(x) ... chi(x + length dir). T is a fermion, a propagator, the staggered kind of either, or a colour vector. A
// dir that is no direction ends the run.
template <class T> T displace(const GaugeField& u, const T& chi, int length, int dir);

// Evaluates the formula f on the subset s and returns it as a field, whose other sites are not set.
template <LatticeOperand F> OLattice<SiteOf<F>> evaluatedOn(const Subset& s, const F& f)
{
  OLattice<SiteOf<F>> field;
  field[s] = f;
  return field;
}

// The covariant derivatives of F are set on the subset s alone, and read F there alone: s must hold whole lines along
// the directions of the derivative.

// The covariant derivative nabla_mu F on s: F(x + length mu) less F(x - length mu), each carried along the links to x.
// T is a propagator or a staggered one.
template <class T> T rightNabla(const T& F, const GaugeField& u, int mu, int length, const Subset& s = all);

// The symmetric second derivative D_k F = |eps_kij| nabla_j nabla_i F on s, in the directions 0, 1, 2.
LatticePropagator rightD(const LatticePropagator& F, const GaugeField& u, int k, int length, const Subset& s = all);
// The antisymmetric second derivative B_k F = eps_kij nabla_j nabla_i F on s, in the directions 0, 1, 2.
LatticePropagator rightB(const LatticePropagator& F, const GaugeField& u, int k, int length, const Subset& s = all);
} // namespace Kestrel
