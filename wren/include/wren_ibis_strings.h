// What lattice record files call the kinds of objects and numbers that they hold.
#pragma once

#include "wren_types.h"

namespace Wren {

template <class T> struct IbisStringTraits;

template <> struct IbisStringTraits<double>
{
  static constexpr const char* tprec = "D";
};
template <> struct IbisStringTraits<float>
{
  static constexpr const char* tprec = "F";
};
template <> struct IbisStringTraits<int>
{
  static constexpr const char* tprec = "I";
};

template <class T> struct IbisStringTraits<OLattice<T>> : IbisStringTraits<Word<T>>
{
  static constexpr const char* tname = "Lattice";
};
template <class T> struct IbisStringTraits<OScalar<T>> : IbisStringTraits<Word<T>>
{
  static constexpr const char* tname = "Scalar";
};

// The type name that an array of fields has in record files: the name of its elements' type. Gauge fields, which are
// arrays of colour matrices, have names of their own.
template <class T> struct IbisStringTraits<multi1d<T>> : IbisStringTraits<T>
{
};
template <> struct IbisStringTraits<multi1d<LatticeColorMatrix>> : IbisStringTraits<double>
{
  static constexpr const char* tname = "Wren_D3_ColorMatrix";
};
template <> struct IbisStringTraits<multi1d<LatticeColorMatrixF>> : IbisStringTraits<float>
{
  static constexpr const char* tname = "Wren_F3_ColorMatrix";
};

} // namespace Wren
