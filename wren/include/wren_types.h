// The names of fields and site constants. Numbers are double; F marks the types that hold files of single precision.
#pragma once

#include "wren_config.h"
#include "wren_fields.h"

namespace Wren {

// Spin is the outer level and colour the inner, so the spin index comes first:
// elem(spin).elem(colour). With four spins and three colours a site holds 12 complex numbers,
// which is 24 of type T.
template <class T> using SpinVectorOf = PSpinVector<PColorVector<RComplex<T>, Nc>, Ns>;
// Each level takes a pair of indices, elem(s, t).elem(i, j): 144 complex numbers at four spins and
// three colours.
template <class T> using PropagatorOf = PSpinMatrix<PColorMatrix<RComplex<T>, Nc>, Ns>;
// PScalar fills the spin level, which has no index here, so colour stays the second level and an
// empty elem() has to step past spin first.
template <class T> using ColorMatrixOf = PScalar<PColorMatrix<RComplex<T>, Nc>>;
template <class T> using ColorVectorOf = PScalar<PColorVector<RComplex<T>, Nc>>;
// The one spin component sits in a PSpinVector, not a PScalar: the site has as many numbers as
// ColorVectorOf but is a distinct type.
template <class T> using StaggeredFermionOf = PSpinVector<PColorVector<RComplex<T>, Nc>, 1>;
template <class T> using StaggeredPropagatorOf = PSpinMatrix<PColorMatrix<RComplex<T>, Nc>, 1>;
// Two spin components whatever Ns is, so three colours give 6 complex numbers a site.
template <class T> using HalfFermionOf = PSpinVector<PColorVector<RComplex<T>, Nc>, 2>;
// Here colour is the level without an index: an entry is elem(s, t).elem().
template <class T> using SpinMatrixOf = PSpinMatrix<PScalar<RComplex<T>>, Ns>;

using LatticeFermion = OLattice<SpinVectorOf<double>>;
using LatticeHalfFermion = OLattice<HalfFermionOf<double>>;
using LatticePropagator = OLattice<PropagatorOf<double>>;
using LatticeColorMatrix = OLattice<ColorMatrixOf<double>>;
using LatticeColorVector = OLattice<ColorVectorOf<double>>;
using LatticeStaggeredFermion = OLattice<StaggeredFermionOf<double>>;
using LatticeStaggeredPropagator = OLattice<StaggeredPropagatorOf<double>>;
using LatticeSpinMatrix = OLattice<SpinMatrixOf<double>>;
using LatticeComplex = OLattice<ComplexSite<double>>;
using LatticeReal = OLattice<RealSite<double>>;
using LatticeInteger = OLattice<RealSite<int>>;
using LatticeBoolean = OLattice<RealSite<bool>>;
using LatticeSeed = OLattice<PScalar<PSeed<RScalar<int>>>>;

using LatticeFermionF = OLattice<SpinVectorOf<float>>;
using LatticePropagatorF = OLattice<PropagatorOf<float>>;
using LatticeColorMatrixF = OLattice<ColorMatrixOf<float>>;
using LatticeColorVectorF = OLattice<ColorVectorOf<float>>;
using LatticeStaggeredFermionF = OLattice<StaggeredFermionOf<float>>;
using LatticeStaggeredPropagatorF = OLattice<StaggeredPropagatorOf<float>>;
using LatticeComplexF = OLattice<ComplexSite<float>>;

using LatticeColorMatrixD3 = LatticeColorMatrix;
using LatticePropagatorD = LatticePropagator;
using LatticeStaggeredPropagatorD = LatticeStaggeredPropagator;
using Multi1dLatticeColorMatrixF = multi1d<LatticeColorMatrixF>;
using Multi1dLatticeColorMatrixD = multi1d<LatticeColorMatrix>;

using Real = OScalar<RealSite<double>>;
using RealF = OScalar<RealSite<float>>;
using Complex = OScalar<ComplexSite<double>>;
using Integer = OScalar<RealSite<int>>;
using Boolean = OScalar<RealSite<bool>>;
using Seed = OScalar<PScalar<PSeed<RScalar<int>>>>;
using SpinMatrix = OScalar<SpinMatrixOf<double>>;
using ColorMatrix = OScalar<ColorMatrixOf<double>>;
using ColorVector = OScalar<ColorVectorOf<double>>;
using Fermion = OScalar<SpinVectorOf<double>>;
using StaggeredFermion = OScalar<StaggeredFermionOf<double>>;
using Propagator = OScalar<PropagatorOf<double>>;

// The plain number that a Real holds.
inline double toDouble(const Real& a) { return a.elem().elem().elem().elem(); }
// The first elem() opens the OScalar and the other three the levels of RealSite, so this chain has
// to follow any change in that nesting.
inline int toInt(const Integer& a) { return a.elem().elem().elem().elem(); }
inline bool toBool(const Boolean& a) { return a.elem().elem().elem().elem(); }

} // namespace Wren
