// Z(N) noise: every component is an N-th root of unity, drawn from where the random numbers stand.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// One number a component, its colour running faster than its spin. N = 0 ends the run.
void zN_src(LatticeFermion& a, int N);
} // namespace Kestrel
