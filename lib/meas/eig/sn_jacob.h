// Jacobi diagonalisation of a Hermitian operator in the span of orthonormal vectors.
#pragma once

#include "util/ferm/subspace.h"

namespace Kestrel {
// Diagonalises a Hermitian operator A in the span of the first N vectors v_i of psi, which become its eigenvectors, in
// the order of |lambda|. Given are lambda[i] = <v_i|A v_i> and, for j < i, off_diag[i (i - 1) / 2 + j] = <v_j|A v_i>.
// Rotates until every off-diagonal element is at most tolerance sqrt|lambda_i lambda_j|. Returns the number of sweeps;
// more than N_max end the run.
int SN_Jacob(VectorSet psi, int N, multi1d<Real>& lambda, multi1d<Complex>& off_diag, Real tolerance, int N_max,
             const OrderedSubset& s);
inline constexpr auto& SN_Jacob_Array = SN_Jacob; // a VectorSet holds fermions of four or five dimensions
} // namespace Kestrel
