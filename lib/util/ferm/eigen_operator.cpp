/*
 * Applies a four- or five-dimensional operator to slices, and measures with it how well an
 * eigenpair fits.
 */
#include "util/ferm/eigen_operator.h"

namespace Kestrel {
multi1d<LatticeFermion> EigenOperator::operator()(ConstSlices psi) const
{
  multi1d<LatticeFermion> chi(psi.size());
  if (single)
    (*single)(chi[0], psi[0], PLUS);
  else {
    // The array operator is given a multi1d, not the view psi, so the slices are copied, on the
    // operator's subset only.
    multi1d<LatticeFermion> x(psi.size());
    copyVector(x, psi, subset());
    (*array)(chi, x, PLUS);
  }
  return chi;
}

Real eigenResidual(EigenOperator A, const Real& lambda, ConstSlices psi)
{
  multi1d<LatticeFermion> r = A(psi);
  for (int n = 0; n < r.size(); ++n) r[n][A.subset()] -= lambda * psi[n];
  return sqrt(norm2(r, A.subset()));
}
} // namespace Kestrel
