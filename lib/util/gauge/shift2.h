// The shift by which block smearing reaches its neighbours.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// s1 at x + isign 2^level dir. Collective.
LatticeColorMatrix shift2(const LatticeColorMatrix& s1, int isign, int dir, int level);
} // namespace Kestrel
