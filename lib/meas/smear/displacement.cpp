/*
 * Carries a quark field along the links in place, one site per turn of a loop. The sign of length
 * picks the loop, and length 0 leaves chi as it is.
 */
#include "meas/smear/displacement.h"

#include "util/gauge/neighbors.h"

namespace Kestrel {
template <class T> void displacement(const GaugeField& u, T& chi, int length, int dir)
{
  if (dir < 0 || dir >= Nd) throw "a displacement needs a direction from 0 to 3, not " + std::to_string(dir);
  // After two hops chi(x) is U(x) U(x + dir) chi(x + 2 dir). T(...) completes a new field before
  // chi is overwritten, since each site needs its neighbour's old value.
  for (; length > 0; --length) chi = T(u[dir] * neighbor(chi, FORWARD, dir));
  for (; length < 0; ++length) chi = T(neighbor(adj(u[dir]) * chi, BACKWARD, dir));
}

template void displacement(const GaugeField&, LatticeStaggeredFermion&, int, int);
template void displacement(const GaugeField&, LatticeFermion&, int, int);
template void displacement(const GaugeField&, LatticeColorVector&, int, int);
template void displacement(const GaugeField&, LatticePropagator&, int, int);
template void displacement(const GaugeField&, LatticeStaggeredPropagator&, int, int);
} // namespace Kestrel
