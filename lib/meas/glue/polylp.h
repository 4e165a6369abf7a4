// Polyakov loops: the traces of the lines of links that close around the lattice.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The mean of tr / 3 over all lines in direction mu, or in each direction. Collective.
void polylp(const multi1d<LatticeColorMatrix>& u, Complex& poly_loop, int mu);
void polylp(const multi1d<LatticeColorMatrix>& u, multi1d<Complex>& poly_loop);
} // namespace Kestrel
