// The chiral shift, which carries a four-dimensional quark in slice 0 to the two walls, and back.
#pragma once

#include "kestrel.h"
#include "plusminus.h"

namespace Kestrel {
// Moves one chirality by a slice: chi[s] = P- psi[s] + P+ psi[s + isign], cyclically. chi is another field than psi.
void DwfFld(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi, PlusMinus isign);

// Puts a four-dimensional quark on the two walls of a field of N5 slices: P- q on the first and P+ q on the last.
multi1d<LatticeFermion> toWalls(const LatticeFermion& q, int N5);
// Returns the four-dimensional quark P- psi[s] + P+ psi[s - 1] of a domain-wall field: for s = 0 the one on the walls,
// for s = N5 / 2 the one at the midpoint.
LatticeFermion quarkAt(const multi1d<LatticeFermion>& psi, int s);
} // namespace Kestrel
