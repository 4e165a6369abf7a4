// Copies colour vectors into fermions, and fermions into and out of the columns of propagators.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fermion and propagator fields in precision T with N spins: 4, or 1 for staggered fields.
template <class T, int N> using FermionField = OLattice<PSpinVector<PColorVector<RComplex<T>, Nc>, N>>;
template <class T, int N> using PropagatorField = OLattice<PSpinMatrix<PColorMatrix<RComplex<T>, Nc>, N>>;

// Puts the colour vector cv into spin component s of ferm; the other components stay.
template <class T, int N> void CvToFerm(const OLattice<ColorVectorOf<T>>& cv, FermionField<T, N>& ferm, int s);
template <class T> void CvToFerm(const OLattice<ColorVectorOf<T>>& cv, FermionField<T, 1>& ferm)
{
  CvToFerm(cv, ferm, 0);
}

// Copies one column of a propagator, that of source colour c and source spin s, to ferm.
template <class T, int N> void PropToFerm(const PropagatorField<T, N>& prop, FermionField<T, N>& ferm, int c, int s);
template <class T> void PropToFerm(const PropagatorField<T, 1>& prop, FermionField<T, 1>& ferm, int c)
{
  PropToFerm(prop, ferm, c, 0);
}

// Copies ferm to one column of a propagator, that of source colour c and source spin s; the other columns stay.
template <class T, int N> void FermToProp(const FermionField<T, N>& ferm, PropagatorField<T, N>& prop, int c, int s);
template <class T> void FermToProp(const FermionField<T, 1>& ferm, PropagatorField<T, 1>& prop, int c)
{
  FermToProp(ferm, prop, c, 0);
}
} // namespace Kestrel
