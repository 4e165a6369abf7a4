// Jacobi diagonalisation of a Hermitian operator in the span of orthonormal vectors.
#pragma once

#include "util/ferm/subspace.h"

namespace Kestrel {
// Diagonalises a Hermitian operator A in the span of the first N vectors v_i of psi, which become its eigenvectors in
// the order of |lambda|. lambda holds the diagonal <v_i|A v_i>, then the eigenvalues; off_diag holds <v_0|A v_1>,
// <v_0|A v_2>, <v_1|A v_2> and so on. Sweeps until these are at most tolerance sqrt|lambda_i lambda_j|, and returns the
// number of sweeps; more than N_max end the run.
int SN_Jacob(VectorSet psi, int N, multi1d<Real>& lambda, multi1d<Complex>& off_diag, Real tolerance, int N_max,
             const OrderedSubset& s);
inline constexpr auto& SN_Jacob_Array = SN_Jacob; // a VectorSet holds fermions of four or five dimensions
} // namespace Kestrel
