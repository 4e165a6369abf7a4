// The tensor that couples two vectors to the doublet E of the cubic group.
#pragma once

namespace Kestrel {
// Entry (j, k) of diag(1, -1, 0) for alpha = 0, or of diag(0, 1, -1) for alpha = 1. Other indices end the run.
int ETensor3d(int alpha, int j, int k);
} // namespace Kestrel
