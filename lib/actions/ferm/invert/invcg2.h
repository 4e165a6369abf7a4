// The conjugate gradient on the normal equations M^dag M psi = chi.
#pragma once

#include "syssolver.h"
#include "syssolver_cg_params.h"

namespace Kestrel {
// Solves M^dag M psi = chi on the operator's sites from the given psi, until |r| <= RsdCG |chi|, and returns resid =
// |chi - M^dag M psi|. Without convergence in MaxCG iterations it warns, and resid is the |r| of the recursion.
SystemSolverResults_t InvCG2(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi, LatticeFermion& psi,
                             const Real& RsdCG, int MaxCG);
SystemSolverResults_t InvCG2(const LinearOperator<LatticeStaggeredFermion>& M, const LatticeStaggeredFermion& chi,
                             LatticeStaggeredFermion& psi, const Real& RsdCG, int MaxCG);
SystemSolverResults_t InvCG2(const LinearOperatorArray<LatticeFermion>& M, const multi1d<LatticeFermion>& chi,
                             multi1d<LatticeFermion>& psi, const Real& RsdCG, int MaxCG);

// The right-hand side of the normal equations: chi itself, or M^dag chi, which solves M psi = chi.
enum class RightHandSide { chi, MdagChi };

// Solves the normal equations M^dag M psi = b for several columns at once, where rhs chooses b: chi, or M^dag chi to
// solve M psi = chi. Runs the conjugate gradient param.numRestarts times. M has to derive from LaneOperator.
template <class T>
std::vector<SystemSolverResults_t> InvCG2(const LinearOperator<T>& M, RightHandSide rhs, std::span<const T> chi,
                                          std::span<T> psi, const SysSolverCGParams& param);
template <class T> int columnsOfInvCG2(const LinearOperator<T>& M); // to solve at once; 1 if M is no LaneOperator

// Does the work of MaxCG iterations, to measure their speed. What it leaves in psi is no solution.
SystemSolverResults_t InvCG2_timings(const LinearOperator<LatticeFermion>& M, const LatticeFermion& chi,
                                     LatticeFermion& psi, int MaxCG);
} // namespace Kestrel
