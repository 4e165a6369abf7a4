// Jacobi diagonalisation of a Hermitian operator in the span of orthonormal vectors.
#pragma once

#include "util/ferm/subspace.h"

namespace Kestrel {
// lambda[i] is <v_i|A v_i>, and off_diag[i (i - 1) / 2 + j] is <v_j|A v_i> for j < i < N. Rotates until every such
// element is at most tolerance sqrt|lambda_i lambda_j|; then the first N vectors are the eigenvectors, in the order of
// |lambda|. Returns the sweeps, the last and idle one included; more than N_max end the run.
int SN_Jacob(VectorSet psi, int N, multi1d<Real>& lambda, multi1d<Complex>& off_diag, Real tolerance, int N_max,
             const OrderedSubset& s);
inline constexpr auto& SN_Jacob_Array = SN_Jacob; // a set holds vectors of either dimension
} // namespace Kestrel
