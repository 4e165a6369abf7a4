// The antisymmetric tensor in three dimensions.
#pragma once

namespace Kestrel {
// 1 for the even permutations of (0, 1, 2), -1 for the odd ones, else 0. Indices beyond 2 end the run.
int antiSymTensor3d(int i, int j, int k);
} // namespace Kestrel
