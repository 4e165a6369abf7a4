// The field strength of a gauge field.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// f becomes the six fields (Q - Q^+) / 8 of the planes (0,1), (0,2), (0,3), (1,2), (1,3), (2,3), where Q is the sum of
// the four plaquettes of the plane that meet at the site. Anti-Hermitian; the trace is left in. Collective.
void mesField(multi1d<LatticeColorMatrix>& f, const multi1d<LatticeColorMatrix>& u);
} // namespace Kestrel
