// The conjugate gradient on the normal equations M^dag M psi = chi.
#pragma once

#include "syssolver.h"

namespace Kestrel {
// Works on the operator's sites, from the psi given, until |r| <= RsdCG |chi|. Then resid is |chi - M^dag M psi|.
// Without convergence in MaxCG iterations it warns and returns what it has, with resid the |r| of its recursion.
SystemSolverResults_t InvCG2(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi, LatticeFermion& psi,
                             const Real& RsdCG, int MaxCG);
SystemSolverResults_t InvCG2(const LinearOperator<LatticeStaggeredFermion>& M, const LatticeStaggeredFermion& chi,
                             LatticeStaggeredFermion& psi, const Real& RsdCG, int MaxCG);
SystemSolverResults_t InvCG2(const LinearOperatorArray<LatticeFermion>& M, const multi1d<LatticeFermion>& chi,
                             multi1d<LatticeFermion>& psi, const Real& RsdCG, int MaxCG);

// The work of MaxCG iterations, to measure their speed: psi becomes no solution.
SystemSolverResults_t InvCG2_timings(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi,
                                     LatticeFermion& psi, int MaxCG);
} // namespace Kestrel
