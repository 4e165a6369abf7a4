// Shifts over a power of two of sites, as block smearing needs them.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// s1 shifted over 2^level sites: its value at x + isign 2^level dir, for every site x. Collective.
LatticeColorMatrix shift2(const LatticeColorMatrix& s1, int isign, int dir, int level);
} // namespace Kestrel
