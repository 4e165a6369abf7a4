/*
 * Builds a fuzzed quark by adding up copies of the field displaced both ways along each axis.
 */
#include "meas/smear/fuzz_smear.h"

#include "meas/smear/displace.h"

namespace Kestrel {
// The sum is not normalised: with length 0, every direction used adds 2 chi. The sign of length
// does not matter, as both signs are added.
template <class T> void fuzz_smear(const GaugeField& u, const T& chi, T& psi, int length, int j_decay)
{
  psi = zero;
  for (int mu = 0; mu < Nd; ++mu)
    if (mu != j_decay) psi += displace(u, chi, length, mu) + displace(u, chi, -length, mu);
}

template void fuzz_smear(const GaugeField&, const LatticeFermion&, LatticeFermion&, int, int);
template void fuzz_smear(const GaugeField&, const LatticeColorVector&, LatticeColorVector&, int, int);
template void fuzz_smear(const GaugeField&, const LatticePropagator&, LatticePropagator&, int, int);
template void fuzz_smear(const GaugeField&, const LatticeStaggeredFermion&, LatticeStaggeredFermion&, int, int);
} // namespace Kestrel
