// The multi-shift conjugate gradient: (A + shifts[s]) psi[s] = chi for all s, with one application of A an iteration.
#pragma once

#include "linearop.h"

namespace Kestrel {
// Solves (A + shifts[s]) psi[s] = chi for every s on the operator's sites, from psi = 0, until |r| < RsdCG[s] |chi|. A
// is Hermitian, and positive with the smallest shift. n_count becomes the iterations after the first step; if that is
// MaxCG, the run ends. A short psi grows, a longer one keeps its other entries.
void MInvCG(const LinearOperator<LatticeFermion>& A, const LatticeFermion& chi, multi1d<LatticeFermion>& psi,
            const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG, int& n_count);

// Solves (A + shifts[s]) psi[s] = chi for every s, where each psi[s] is a five-dimensional field. Prints the residuals.
void MInvCG(const LinearOperatorArray<LatticeFermion>& A, const multi1d<LatticeFermion>& chi,
            multi1d<multi1d<LatticeFermion>>& psi, const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG,
            int& n_count);
} // namespace Kestrel
