// Sources on one site. Coordinates that are no site of the lattice end the run.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Sets the field a at one site to a unit vector: 1 for the given colour (and spin), 0 for all other components. The
// other sites stay as they are.
void srcfil(LatticeColorVector& a, const multi1d<int>& site, int color_index);
void srcfil(LatticeStaggeredFermion& a, const multi1d<int>& site, int color_index);
void srcfil(LatticeFermion& a, const multi1d<int>& site, int color_index, int spin_index);

void checkSourceSite(const multi1d<int>& site);

// Logs on the console which colours and spins a source has, in lines like "color = 0" and "spin = 0".
void printColumns(int spins);

// A point source: the unit matrix in colour and spin at the site, zero elsewhere. T is a propagator or a staggered one.
template <class T> T pointSource(const multi1d<int>& site);
} // namespace Kestrel
