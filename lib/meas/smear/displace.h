// Transported copies of quark fields, and the covariant derivatives made of them. Collective.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// chi carried length hops along dir, backward for a negative length: U(x) ... chi(x + length dir). For staggered
// fermions and propagators, fermions, propagators and colour vectors. A dir that is no direction ends the run.
template <class T> T displace(const GaugeField& u, const T& chi, int length, int dir);

// A formula as a field whose other sites are not set.
template <LatticeOperand F> OLattice<SiteOf<F>> evaluatedOn(const Subset& s, const F& f)
{
  OLattice<SiteOf<F>> field;
  field[s] = f;
  return field;
}

// The derivatives are set on the subset s alone, and need F there alone: it must hold whole lines along their
// directions.

// nabla_mu F: F carried length hops from ahead, less F carried from behind. For propagators and staggered ones.
template <class T> T rightNabla(const T& F, const GaugeField& u, int mu, int length, const Subset& s = all);

// D_k F = |eps_kij| nabla_j nabla_i F and B_k F = eps_kij nabla_j nabla_i F, in the directions 0, 1, 2.
LatticePropagator rightD(const LatticePropagator& F, const GaugeField& u, int k, int length, const Subset& s = all);
LatticePropagator rightB(const LatticePropagator& F, const GaugeField& u, int k, int length, const Subset& s = all);
} // namespace Kestrel
