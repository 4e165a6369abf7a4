// The iteration that all conjugate gradients share.
#pragma once

#include "linearop.h"

namespace Kestrel {
// Computes r -= a x on the sites s, which have to be contiguous, and returns the new |r|^2 of all nodes.
template <class Field> double subtractNorm2(Field& r, double a, const Field& x, const OrderedSubset& s);
// Computes psi += a p and then p = r + b p on the sites s, which have to be contiguous.
template <class Field> void advance(Field& psi, double a, Field& p, double b, const Field& r, const OrderedSubset& s);

// Ends the run if the squared residual cp, the same number on all nodes, is not finite: no iteration would mend it.
void requireFiniteResidual(double cp, int iteration);

// Solves A psi = chi by conjugate gradient on the sites s, for a Hermitian, positive A, until |r|^2 <= rsd_sq. Returns
// the number of iterations, at most MaxCG. On entry r has to be chi - A psi, and cp its squared norm; both are kept up
// to date.
//
// apply(Ap, p) has to set Ap = A p on s and to return p^dag A p. The rest of an iteration makes one global sum and
// moves 1.5 kB of memory a site, if the fields are LatticeFermions.
template <class Field, class Apply>
int conjugateGradient(Field& psi, Field& r, double& cp, double rsd_sq, int MaxCG, const OrderedSubset& s, Apply apply)
{
  Field p = r, Ap = r;
  int k = 0;
  requireFiniteResidual(cp, k);
  while (!(cp <= rsd_sq) && k < MaxCG) {
    const double c = cp, a = c / apply(Ap, p);
    cp = subtractNorm2(r, a, Ap, s);
    requireFiniteResidual(cp, ++k);
    advance(psi, a, p, cp / c, r, s);
  }
  return k;
}
} // namespace Kestrel
