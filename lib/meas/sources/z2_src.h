// Complex Z2 noise: every component is +-1 +-i, drawn from where the random numbers stand.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The real part of a component is drawn before the imaginary one, its colour runs faster than its spin.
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

// Zero but on one slice across mu. The whole lattice is drawn all the same.
void z2_src(LatticeFermion& a, int slice, int mu);
} // namespace Kestrel
