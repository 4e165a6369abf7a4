/*
 * Builds the slice matrices from the pole coefficients and lets withTransferKernel turn them into
 * the blocks for setUp. Pole k has the slices 2k and 2k + 1. The last slice, 2 Npoles, carries the
 * mass term and coeffP, so there are 2 Npoles + 1 slices.
 */
#include "ovext_linop_array_w.h"

#include <algorithm>
#include <cmath>

namespace Kestrel {
namespace {
SlicePencil pencil(int Npoles, const Real& coeffP, const multi1d<Real>& resP, const multi1d<Real>& rootQ,
                   const multi1d<Real>& beta, const Real& Mass)
{
  if (Npoles < 0 || Npoles > std::min({resP.size(), rootQ.size(), beta.size()}))
    abortRun("The extended overlap operator has no coefficients for " + std::to_string(Npoles) + " poles");
  const int last = 2 * Npoles;
  SliceMatrix X(last + 1), Y(last + 1);
  X.add(last, last, 0, massRatio(Mass));
  Y.add(last, last, toDouble(coeffP));
  for (int k = 0; k < Npoles; ++k) {
    const double weight = toDouble(beta[k]);
    if (!(weight > 0 && std::isfinite(weight)))
      abortRun("The TuningStrategy has to give positive, finite weights: beta[" + std::to_string(k) + "] is " +
               std::to_string(weight));
    const double p = std::sqrt(toDouble(resP[k]) * weight), q = std::sqrt(toDouble(rootQ[k]) * weight);
    const int first = 2 * k, second = 2 * k + 1;
    Y.add(first, first, -1);
    Y.add(second, second, weight);
    X.add(first, second, q);
    X.add(second, first, q);
    // Eliminating the pole's two slices adds p^2 H / (q^2 + beta H^2) to the last one, where beta
    // cancels: resP = 2, rootQ = 3, beta = 4 and H = 1 give 8 / (12 + 4) = 2 / (1 + 3). The
    // opposite signs of p make the term positive.
    X.add(second, last, p);
    X.add(last, second, -p);
  }
  return {X, Y};
}
} // namespace

void UnprecOvExtLinOpArray::create(State state, int Npoles, const Real& coeffP, const multi1d<Real>& resP,
                                   const multi1d<Real>& rootQ, const multi1d<Real>& beta, const Real& OverMass,
                                   const Real& Mass, const Real& b5, const Real& c5)
{
  setUp(state, pencil(Npoles, coeffP, resP, rootQ, beta, Mass).withTransferKernel(OverMass, b5, c5));
}

void EvenOddPrecOvExtLinOpArray::create(State state, int Npoles, const Real& coeffP, const multi1d<Real>& resP,
                                        const multi1d<Real>& rootQ, const multi1d<Real>& beta, const Real& OverMass,
                                        const Real& Mass, const Real& b5, const Real& c5)
{
  const SlicePencil M = pencil(Npoles, coeffP, resP, rootQ, beta, Mass);
  const int N5 = M.X.size();
  // With one pole, N5 = 3 and the counts a site are 264, 4224 and 384.
  setUp(state, M.withTransferKernel(OverMass, b5, c5), {120 * N5 - 96, 1440 * N5 - 96, 180 * N5 - 156});
}

void refuseOvExtForce()
{
  WrenIO::cout << "Not yet implemented " << std::endl;
  Wren_abort(1);
}
} // namespace Kestrel
