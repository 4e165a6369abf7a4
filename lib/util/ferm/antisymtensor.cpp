/*
 * Computes the sign of a permutation from the differences of its indices.
 */
#include "util/ferm/antisymtensor.h"

#include "util/ferm/tensor_indices.h"

namespace Kestrel {
int antiSymTensor3d(int i, int j, int k)
{
  checkTensorIndices("antiSymTensor3d", "i,j,k", i, 3, j, k);
  // (0, 1, 2) gives 1 * 1 * 2 / 2 = 1 and (1, 0, 2) gives -1 * 2 * 1 / 2 = -1; equal indices make
  // a factor zero.
  return (j - i) * (k - j) * (k - i) / 2;
}
} // namespace Kestrel
