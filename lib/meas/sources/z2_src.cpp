/*
 * Wraps the noise template for two fermion types, and cuts a slice out of noise for the whole
 * lattice.
 */
#include "meas/sources/z2_src.h"

namespace Kestrel {
void z2_src(LatticeFermion& a) { z2_src_t(a); }
void z2_src(LatticeStaggeredFermion& a) { z2_src_t(a); }

void z2_src(LatticeFermion& a, int slice, int mu)
{
  const LatticeInteger t = Layout::latticeCoordinate(mu);
  z2_src(a);
  a = where(t == slice, a, Fermion(zero));
}
} // namespace Kestrel
