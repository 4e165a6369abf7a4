// Polyakov loops: the traces of the lines of links that close around the lattice.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Computes the Polyakov loop in direction mu: tr / 3 of the product of links around the lattice, in the mean over all
// lines. Collective.
void polylp(const multi1d<LatticeColorMatrix>& u, Complex& poly_loop, int mu);
// Computes the Polyakov loop in every direction. Collective.
void polylp(const multi1d<LatticeColorMatrix>& u, multi1d<Complex>& poly_loop);
} // namespace Kestrel
