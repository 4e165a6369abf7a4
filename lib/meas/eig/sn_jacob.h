// Jacobi diagonalisation of a Hermitian operator in the span of orthonormal vectors.
#pragma once

#include "util/ferm/subspace.h"

namespace Kestrel {
// Diagonalises a Hermitian operator A in the span of the first N vectors of psi, which become its eigenvectors. lambda
// and off_diag hold A as a matrix: its diagonal, and the elements (0,1), (0,2), (1,2) and so on. lambda gets the
// eigenvalues, by rising absolute value. Sweeps until each element (i,j) is at most tolerance sqrt|lambda_i lambda_j|.
// Returns the number of sweeps; more than N_max end the run.
int SN_Jacob(VectorSet psi, int N, multi1d<Real>& lambda, multi1d<Complex>& off_diag, Real tolerance, int N_max,
             const OrderedSubset& s);
inline constexpr auto& SN_Jacob_Array = SN_Jacob; // a VectorSet holds fermions of four or five dimensions
} // namespace Kestrel
