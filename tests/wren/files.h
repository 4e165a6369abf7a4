// For tests of files that hold lattice fields.
#pragma once

#include "wren.h"

#include "ibis/scratch.h"
#include "support/fatal_cases.h"

using namespace Wren;

inline void makeLattice(const Coords& extents)
{
  Layout::setLattSize(toArray(extents));
  Layout::create();
}

struct FieldFiles : ScratchTest
{
  // The four extents differ, so directions that are exchanged change the shape of the lattice.
  FieldFiles() { makeLattice({4, 2, 6, 8}); }
};

inline multi1d<LatticeColorMatrix> randomLinks()
{
  multi1d<LatticeColorMatrix> u(Nd);
  for (LatticeColorMatrix& link : u) gaussian(link);
  return u;
}

// The sum of the squared differences, without a root. It runs over the links of u, so v needs at
// least as many.
inline double distance(const multi1d<LatticeColorMatrix>& u, const multi1d<LatticeColorMatrix>& v)
{
  double sum = 0;
  for (int mu = 0; mu < u.size(); ++mu) sum += toDouble(norm2(u[mu] - v[mu]));
  return sum;
}
