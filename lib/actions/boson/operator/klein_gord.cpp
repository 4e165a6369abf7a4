/*
 * Applies the operator as a single step of laplacianSteps, which also skips slices and columns
 * that are zero.
 */
#include "actions/boson/operator/klein_gord.h"

#include "actions/boson/operator/laplacian_steps.h"

namespace Kestrel {
template <class T> void klein_gord(const GaugeField& u, const T& psi, T& chi, const Real& mass_sq, int j_decay)
{
  // The step works in place, hence the copy. With a = mass_sq and b = -1 the diagonal is mass_sq +
  // 8 for four axes.
  chi = psi;
  laplacianSteps(u, chi, toDouble(mass_sq), -1, 1, j_decay);
}

template void klein_gord(const GaugeField&, const LatticePropagator&, LatticePropagator&, const Real&, int);
template void klein_gord(const GaugeField&, const LatticeStaggeredPropagator&, LatticeStaggeredPropagator&, const Real&,
                         int);
template void klein_gord(const GaugeField&, const LatticeFermion&, LatticeFermion&, const Real&, int);
template void klein_gord(const GaugeField&, const LatticeColorVector&, LatticeColorVector&, const Real&, int);
} // namespace Kestrel
