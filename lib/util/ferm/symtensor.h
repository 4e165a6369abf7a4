// The symmetric tensor in three dimensions.
#pragma once

namespace Kestrel {
// 1 for the permutations of (0, 1, 2), else 0. Indices beyond 2 end the run.
int symTensor3d(int i, int j, int k);
} // namespace Kestrel
