// The norm of a quark field on each slice of the lattice, which measurements write about what they make.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The sum of a density over each slice across the direction dir, from slice 0 on. Collective.
multi1d<Real> sliceSums(const LatticeReal& density, int dir);

template <class T> multi1d<Real> sliceNorms(const OLattice<T>& quark, int dir)
{
  return sliceSums(localNorm2(quark), dir);
}

// Writes the sum of a density over each slice across dir, as an array `name` in a group, and returns it. Collective.
multi1d<Real> writeSliceSums(XMLWriter& xml, const std::string& group, const std::string& name,
                             const LatticeReal& density, int dir);

template <class T>
void writeSliceNorms(XMLWriter& xml, const std::string& group, const std::string& name, const OLattice<T>& quark,
                     int dir)
{
  writeSliceSums(xml, group, name, localNorm2(quark), dir);
}
} // namespace Kestrel
