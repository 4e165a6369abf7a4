/*
 * Builds the matrix from a table of signs and one common factor.
 */
#include "util/ferm/diractodr.h"

#include <cmath>

namespace Kestrel {
SpinMatrix DiracToDRMat()
{
  constexpr int signs[Ns][Ns] = {{0, 1, 0, -1}, {-1, 0, 1, 0}, {0, 1, 0, 1}, {-1, 0, -1, 0}};
  SpinMatrix U = zero;
  // The rows are orthogonal, and two entries of size 1/sqrt(2) give each the norm 1, so U is
  // unitary.
  for (int i = 0; i < Ns; ++i)
    for (int j = 0; j < Ns; ++j) U.elem().elem(i, j).elem().real() = signs[i][j] * (1 / std::sqrt(2.0));
  return U;
}
} // namespace Kestrel
