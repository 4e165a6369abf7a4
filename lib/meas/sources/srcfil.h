// Sources on one site. Coordinates that are no site of the lattice end the run.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The site becomes 1 at one colour and spin and 0 at the others. All other sites stay as they are.
void srcfil(LatticeColorVector& a, const multi1d<int>& site, int color_index);
void srcfil(LatticeStaggeredFermion& a, const multi1d<int>& site, int color_index);
void srcfil(LatticeFermion& a, const multi1d<int>& site, int color_index, int spin_index);

void checkSourceSite(const multi1d<int>& site);

// The console's line for every colour and spin of a source.
void printColumns(int spins);

// 1 at the site from every colour and spin to itself, 0 elsewhere. T is a propagator or a staggered propagator.
template <class T> T pointSource(const multi1d<int>& site);
} // namespace Kestrel
