// The conjugate gradient for a Hermitian, positive operator.
#pragma once

#include "syssolver.h"

namespace Kestrel {
// Solves A psi = chi on the operator's sites from the given psi, until |r| <= RsdCG |chi|, and returns resid =
// |chi - A psi|. Without convergence in MaxCG iterations the run ends. T is LatticeFermion or LatticeStaggeredFermion.
template <class T>
SystemSolverResults_t InvCG1(const LinearOperator<T>& A, const T& chi, T& psi, const Real& RsdCG, int MaxCG);
} // namespace Kestrel
