// The lowest eigenpair of a Hermitian operator, by conjugate gradients on the Ritz functional <psi|A|psi> / <psi|psi>.
#pragma once

#include "linearop.h"
#include "util/ferm/subspace.h"

namespace Kestrel {
// Finds the lowest eigenvalue, lambda, of A and its eigenvector, among the vectors that are orthogonal to the first
// N_eig - 1 of psi, which have to be orthonormal. Vector N_eig - 1 of psi is the start and becomes the eigenvector.
//
// After n_min iterations, stops when the gradient is below RsdA or RsdR |lambda|, or |lambda| is below RsdZero. Also
// stops, without an error, at n_max; more than MaxCG end the run. EigSpecRitzKS() sets kalk_sim to stop earlier: when
// the squared gradient has fallen to gamma_factor times its start. final_grad gets the last gradient's norm.
void Ritz(const LinearOperator<LatticeFermion>& A, Real& lambda, VectorSet psi, int N_eig, const Real& RsdR,
          const Real& RsdA, const Real& RsdZero, int n_renorm, int n_min, int n_max, int MaxCG, bool ProjApsiP,
          int& n_count, Real& final_grad, bool kalk_sim, const Real& delta_cycle, const Real& gamma_factor);
void Ritz(const LinearOperatorArray<LatticeFermion>& A, Real& lambda, VectorSet psi, int N_eig, const Real& RsdR,
          const Real& RsdA, const Real& RsdZero, int n_renorm, int n_min, int n_max, int MaxCG, bool ProjApsiP,
          int& n_count, Real& final_grad, bool kalk_sim, const Real& delta_cycle, const Real& gamma_factor);
} // namespace Kestrel
