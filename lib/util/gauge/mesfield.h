// The field strength of a gauge field.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Computes the field strength f of the planes (0,1), (0,2), (0,3), (1,2), (1,3) and (2,3): (Q - Q^+) / 8, where Q is
// the sum of the four plaquettes of a plane that meet at the site. f is anti-Hermitian, with its trace left in.
// Collective.
void mesField(multi1d<LatticeColorMatrix>& f, const multi1d<LatticeColorMatrix>& u);
} // namespace Kestrel
