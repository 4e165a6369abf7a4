// The conjugate gradient on the normal equations M^dag M psi = chi.
#pragma once

#include "syssolver.h"
#include "syssolver_cg_params.h"

namespace Kestrel {
// Works on the operator's sites, from the psi given, until |r| <= RsdCG |chi|. Then resid is |chi - M^dag M psi|.
// Without convergence in MaxCG iterations it warns and returns what it has, with resid the |r| of its recursion.
SystemSolverResults_t InvCG2(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi, LatticeFermion& psi,
                             const Real& RsdCG, int MaxCG);
SystemSolverResults_t InvCG2(const LinearOperator<LatticeStaggeredFermion>& M, const LatticeStaggeredFermion& chi,
                             LatticeStaggeredFermion& psi, const Real& RsdCG, int MaxCG);
SystemSolverResults_t InvCG2(const LinearOperatorArray<LatticeFermion>& M, const multi1d<LatticeFermion>& chi,
                             multi1d<LatticeFermion>& psi, const Real& RsdCG, int MaxCG);

// M psi = chi is solved as M^dag M psi = M^dag chi.
enum class RightHandSide { chi, MdagChi };

// The same for some columns side by side, in param.numRestarts runs each. M has to be a LaneOperator.
template <class T>
std::vector<SystemSolverResults_t> InvCG2(const LinearOperator<T>& M, RightHandSide rhs, std::span<const T> chi,
                                          std::span<T> psi, const SysSolverCGParams& param);
template <class T> int columnsOfInvCG2(const LinearOperator<T>& M); // how many to give it; 1 for other operators

// The work of MaxCG iterations, to measure their speed: psi becomes no solution.
SystemSolverResults_t InvCG2_timings(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi,
                                     LatticeFermion& psi, int MaxCG);
} // namespace Kestrel
