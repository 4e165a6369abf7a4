/*
 * Solves a system with the operator itself, for a Hermitian, positive A. It computes the starting
 * residual, lets conjugateGradient iterate, ends the run without convergence, and returns the norm
 * of a residual computed afresh.
 */
#include "invcg1.h"

#include "conjugate_gradient.h"

namespace Kestrel {
template <class T>
SystemSolverResults_t InvCG1(const LinearOperator<T>& A, const T& chi, T& psi, const Real& RsdCG, int MaxCG)
{
  const OrderedSubset& s = A.subset();
  const auto residual = [&](T& r) {
    T Apsi;
    A(Apsi, psi, PLUS);
    r[s] = chi - Apsi;
    return toDouble(norm2(r, s));
  };
  T r;
  // Bounds the squared norm, so RsdCG enters squared: 1e-4 with |chi|^2 = 4 gives 4e-8.
  const double rsd_sq = toDouble(RsdCG * RsdCG * norm2(chi, s));
  double cp = residual(r);

  SystemSolverResults_t result;
  result.n_count = conjugateGradient(psi, r, cp, rsd_sq, MaxCG, s, [&](T& Ap, const T& p) {
    A(Ap, p, PLUS);
    return toDouble(innerProductReal(p, Ap, s));
  });
  if (!(cp <= rsd_sq)) Wren_error_exit("too many CG iterations: count = %d", result.n_count);
  // The r of the iteration drifts from chi - A psi by rounding, so it is recomputed. Without
  // iterations cp is already the true value.
  result.resid = std::sqrt(result.n_count > 0 ? residual(r) : cp);
  return result;
}

template SystemSolverResults_t InvCG1(const LinearOperator<LatticeFermion>&, const LatticeFermion&, LatticeFermion&,
                                      const Real&, int);
template SystemSolverResults_t InvCG1(const LinearOperator<LatticeStaggeredFermion>&, const LatticeStaggeredFermion&,
                                      LatticeStaggeredFermion&, const Real&, int);
} // namespace Kestrel
