// The lowest eigenpair of a Hermitian operator, by conjugate gradients on the Ritz functional <psi|A|psi> / <psi|psi>.
#pragma once

#include "linearop.h"
#include "util/ferm/subspace.h"

namespace Kestrel {
// Vector N_eig - 1 of psi is the start and becomes the eigenvector; it is kept orthogonal to the vectors before it,
// which are orthonormal, as is A times it if ProjApsiP. Every n_renorm iterations the rounding errors are removed.
//
// After n_min iterations it stops when the gradient is below RsdA or RsdR |lambda|, when |lambda| < RsdZero, at
// n_max, or with kalk_sim when the squared gradient has fallen by gamma_factor. More than MaxCG end the run.
void Ritz(const LinearOperator<LatticeFermion>& A, Real& lambda, VectorSet psi, int N_eig, const Real& RsdR,
          const Real& RsdA, const Real& RsdZero, int n_renorm, int n_min, int n_max, int MaxCG, bool ProjApsiP,
          int& n_count, Real& final_grad, bool kalk_sim, const Real& delta_cycle, const Real& gamma_factor);
void Ritz(const LinearOperatorArray<LatticeFermion>& A, Real& lambda, VectorSet psi, int N_eig, const Real& RsdR,
          const Real& RsdA, const Real& RsdZero, int n_renorm, int n_min, int n_max, int MaxCG, bool ProjApsiP,
          int& n_count, Real& final_grad, bool kalk_sim, const Real& delta_cycle, const Real& gamma_factor);
} // namespace Kestrel
