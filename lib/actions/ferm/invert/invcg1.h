// The conjugate gradient for a Hermitian, positive operator.
#pragma once

#include "syssolver.h"

namespace Kestrel {
// Solves A psi = chi on the operator's sites from the psi given, until |r| <= RsdCG |chi|; resid is then |chi - A psi|.
// Without convergence in MaxCG iterations the run ends. For LatticeFermion and LatticeStaggeredFermion.
template <class T>
SystemSolverResults_t InvCG1(const LinearOperator<T>& A, const T& chi, T& psi, const Real& RsdCG, int MaxCG);
} // namespace Kestrel
