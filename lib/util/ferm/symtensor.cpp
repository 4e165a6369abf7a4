/*
 * Tells whether three indices from 0 to 2 all differ, after checking their range.
 */
#include "util/ferm/symtensor.h"

#include "util/ferm/tensor_indices.h"

namespace Kestrel {
int symTensor3d(int i, int j, int k)
{
  checkTensorIndices("symTensor3d", "i,j,k", i, 3, j, k);
  return i != j && j != k && k != i;
}
} // namespace Kestrel
