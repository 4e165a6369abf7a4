// Currents between a backward and a forward propagator, tr[B^+ Gamma(n) F Gamma(g)], at one site. Gamma(g) goes into B
// once; then one spin matrix serves all sixteen Gamma(n).
#pragma once

#include "kestrel.h"

namespace Kestrel {
inline constexpr int numGammas = 16;

// B Gamma(g)^+
LatticePropagator withSourceGamma(const LatticePropagator& B, int g);

// traceColor(F B^+): 4608 flops for as many bytes.
SpinMatrixOf<double> openSpins(const PropagatorSite& B, const PropagatorSite& F);

// trace(Gamma(n) M)
WREN_INLINE RComplex<double> gammaTrace(int n, const SpinMatrixOf<double>& M)
{
  const auto term = [&](int s) { return timesPowerOfI(gammaMatrices[n].power[s], M.elem(gammaMatrices[n].column[s], s)); };
  return (term(0) + term(1) + term(2) + term(3)).elem();
}
} // namespace Kestrel
