/*
 * Computes an entry of a diagonal matrix from its indices alone.
 */
#include "util/ferm/etensor.h"

#include "util/ferm/tensor_indices.h"

namespace Kestrel {
int ETensor3d(int alpha, int j, int k)
{
  checkTensorIndices("ETensor3d", "alpha,j,k", alpha, 2, j, k);
  // For alpha = 1, j = k = 1 gives 1 - 0 = 1 and j = k = 2 gives 0 - 1 = -1.
  return j != k ? 0 : (j == alpha) - (j == alpha + 1);
}
} // namespace Kestrel
