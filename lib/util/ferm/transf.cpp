/*
 * Copies spin and colour components site by site over the whole lattice. In the two propagator
 * functions a and b run over the rows, while s and c pick one fixed column, so calls for all s and
 * c together move a whole propagator.
 */
#include "util/ferm/transf.h"

namespace Kestrel {
template <class T, int N> void CvToFerm(const OLattice<ColorVectorOf<T>>& cv, FermionField<T, N>& ferm, int s)
{
  forEachSite(all, [&](int i) { ferm.elem(i).elem(s) = cv.elem(i).elem(); });
}

template <class T, int N> void PropToFerm(const PropagatorField<T, N>& prop, FermionField<T, N>& ferm, int c, int s)
{
  forEachSite(all, [&](int i) {
    for (int a = 0; a < N; ++a)
      for (int b = 0; b < Nc; ++b) ferm.elem(i).elem(a).elem(b) = prop.elem(i).elem(a, s).elem(b, c);
  });
}

template <class T, int N> void FermToProp(const FermionField<T, N>& ferm, PropagatorField<T, N>& prop, int c, int s)
{
  forEachSite(all, [&](int i) {
    for (int a = 0; a < N; ++a)
      for (int b = 0; b < Nc; ++b) prop.elem(i).elem(a, s).elem(b, c) = ferm.elem(i).elem(a).elem(b);
  });
}

// The templates are defined here and not in the header, so callers can link only to the precisions
// and spin counts instantiated below.
#define KESTREL_TRANSF(T, N)                                                                                           \
  template void CvToFerm(const OLattice<ColorVectorOf<T>>&, FermionField<T, N>&, int);                                 \
  template void PropToFerm(const PropagatorField<T, N>&, FermionField<T, N>&, int, int);                               \
  template void FermToProp(const FermionField<T, N>&, PropagatorField<T, N>&, int, int);
KESTREL_TRANSF(double, 4)
KESTREL_TRANSF(double, 1)
KESTREL_TRANSF(float, 4)
KESTREL_TRANSF(float, 1)
#undef KESTREL_TRANSF
} // namespace Kestrel
