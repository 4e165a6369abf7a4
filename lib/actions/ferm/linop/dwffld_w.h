// The chiral shift, which carries a four-dimensional quark in slice 0 to the two walls, and back.
#pragma once

#include "kestrel.h"
#include "plusminus.h"

namespace Kestrel {
// chi[s] = P- psi[s] + P+ psi[s + isign], cyclically. They are different fields; chi gets the size of psi.
void DwfFld(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi, PlusMinus isign);

// The shift with PLUS of a field that is q in slice 0, and zero in the others.
multi1d<LatticeFermion> toWalls(const LatticeFermion& q, int N5);
// Slice s of the shift with MINUS, P- psi[s] + P+ psi[s - 1]: for 0 the quark on the walls, for N5 / 2 at the midpoint.
LatticeFermion quarkAt(const multi1d<LatticeFermion>& psi, int s);
} // namespace Kestrel
