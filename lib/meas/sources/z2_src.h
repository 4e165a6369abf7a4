// Complex Z2 noise: every component is +-1 +-i, drawn from where the random numbers stand.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fills a with complex Z2 noise, +-1 +-i. The real part of a component is drawn before the imaginary one; colour runs
// faster than spin.
template <class T> void z2_src_t(OLattice<T>& a)
{
  random(a);
  forEachSite(all, [&](int i) {
    double* const x = numbersOf(a.elem(i));
    for (int k = 0; k < numbers<T>; ++k) x[k] = x[k] > 0.5 ? 1 : -1;
  });
}

void z2_src(LatticeFermion& a);
void z2_src(LatticeStaggeredFermion& a);

// Fills one slice across mu with complex Z2 noise, and the rest with zero. Random numbers are drawn for the whole
// lattice.
void z2_src(LatticeFermion& a, int slice, int mu);
} // namespace Kestrel
