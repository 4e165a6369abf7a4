// The norm of a quark field on each slice of the lattice, which measurements write about what they make.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// From slice 0 along dir. Collective.
multi1d<Real> sliceSums(const LatticeReal& density, int dir);

template <class T> multi1d<Real> sliceNorms(const OLattice<T>& quark, int dir)
{
  return sliceSums(localNorm2(quark), dir);
}

// As one array "name" in a group.
void writeSliceSums(XMLWriter& xml, const std::string& group, const std::string& name, const LatticeReal& density,
                    int dir);

template <class T>
void writeSliceNorms(XMLWriter& xml, const std::string& group, const std::string& name, const OLattice<T>& quark,
                     int dir)
{
  writeSliceSums(xml, group, name, localNorm2(quark), dir);
}
} // namespace Kestrel
