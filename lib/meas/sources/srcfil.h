// Sources on one site. Coordinates that are no site of the lattice end the run.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Sets one site of a to 1 at the given colour and spin, and to 0 at the others. All other sites stay as they are.
void srcfil(LatticeColorVector& a, const multi1d<int>& site, int color_index);
void srcfil(LatticeStaggeredFermion& a, const multi1d<int>& site, int color_index);
void srcfil(LatticeFermion& a, const multi1d<int>& site, int color_index, int spin_index);

void checkSourceSite(const multi1d<int>& site);

// Prints a line on the console for every colour and spin of a source.
void printColumns(int spins);

// A point source: the unit matrix in colour and spin at the site, zero elsewhere. T is a propagator or a staggered one.
template <class T> T pointSource(const multi1d<int>& site);
} // namespace Kestrel
