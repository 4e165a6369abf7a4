// Colour vectors into fermions, and fermions into and out of the columns of propagators.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fields of either precision T. N is 4, or 1 for staggered fields, whose only spin is not named in a call.
template <class T, int N> using FermionField = OLattice<PSpinVector<PColorVector<RComplex<T>, Nc>, N>>;
template <class T, int N> using PropagatorField = OLattice<PSpinMatrix<PColorMatrix<RComplex<T>, Nc>, N>>;

// Spin component s of ferm becomes cv, the others stay.
template <class T, int N> void CvToFerm(const OLattice<ColorVectorOf<T>>& cv, FermionField<T, N>& ferm, int s);
template <class T> void CvToFerm(const OLattice<ColorVectorOf<T>>& cv, FermionField<T, 1>& ferm)
{
  CvToFerm(cv, ferm, 0);
}

// ferm becomes the column of source colour c and source spin s.
template <class T, int N> void PropToFerm(const PropagatorField<T, N>& prop, FermionField<T, N>& ferm, int c, int s);
template <class T> void PropToFerm(const PropagatorField<T, 1>& prop, FermionField<T, 1>& ferm, int c)
{
  PropToFerm(prop, ferm, c, 0);
}

// That column becomes ferm, the others stay.
template <class T, int N> void FermToProp(const FermionField<T, N>& ferm, PropagatorField<T, N>& prop, int c, int s);
template <class T> void FermToProp(const FermionField<T, 1>& ferm, PropagatorField<T, 1>& prop, int c)
{
  FermToProp(ferm, prop, c, 0);
}
} // namespace Kestrel
