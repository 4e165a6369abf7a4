// Z(N) noise: every component is an N-th root of unity, drawn from where the random numbers stand.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fills a with Z(N) noise: one random number for each component, colour running faster than spin. N = 0 ends the run.
void zN_src(LatticeFermion& a, int N);
} // namespace Kestrel
