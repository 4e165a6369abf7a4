// The multi-shift conjugate gradient: (A + shifts[s]) psi[s] = chi for all s, with one application of A an iteration.
#pragma once

#include "linearop.h"

namespace Kestrel {
// Solves (A + shifts[s]) psi[s] = chi for every s on the sites of A, from psi = 0, until |r| < RsdCG[s] |chi|. A is
// Hermitian, and positive with the smallest shift added. n_count becomes the number of iterations after the first; if
// that reaches MaxCG, the run ends. psi grows if it has too few entries.
void MInvCG(const LinearOperator<LatticeFermion>& A, const LatticeFermion& chi, multi1d<LatticeFermion>& psi,
            const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG, int& n_count);

// Solves (A + shifts[s]) psi[s] = chi for every s, where each psi[s] is a five-dimensional field. Prints the residuals.
void MInvCG(const LinearOperatorArray<LatticeFermion>& A, const multi1d<LatticeFermion>& chi,
            multi1d<multi1d<LatticeFermion>>& psi, const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG,
            int& n_count);
} // namespace Kestrel
