/*
 * Exponentiates a group of sites at once by a series, then overwrites the coefficients of lanes
 * with large c1 by the closed form, before one polynomial in a and a^2 serves all lanes.
 */
#include "util/gauge/eesu3.h"

#include "util/gauge/exp_coefficients.h"
#include "util/gauge/su3_site.h"

namespace Kestrel {
ColorMatrixOf<Lanes> exponential(const ColorMatrixOf<Lanes>& a)
{
  const ColorMatrixOf<Lanes> a2 = a * a;
  const Invariants<Lanes> invariants(a, a2);
  ThreeFactors<Lanes> f = exponentialSeries(invariants, 24);

  // Eigenvalues above 2: the series loses digits.
  for (int l = 0; l < laneCount; ++l) {
    // No eigenvalue exceeds 2 sqrt(c1 / 3) in size, which is 2 at c1 = 3.
    if (invariants.c1[l] <= 3) continue;
    const ThreeComplex g = expCoefficients(invariants.c0[l], invariants.c1[l]); // by powers of -i a
    f[0].real()[l] = g[0].real(), f[0].imag()[l] = g[0].imag();
    // With Q = -i a, f1 Q is (-i f1) a and f2 Q^2 is -f2 a^2: g[1] = 2 + 3i becomes 3 - 2i.
    f[1].real()[l] = g[1].imag(), f[1].imag()[l] = -g[1].real();
    f[2].real()[l] = -g[2].real(), f[2].imag()[l] = -g[2].imag();
  }
  return polynomial(f, a, a2);
}

void eesu3(LatticeColorMatrix& a)
{
  forEachSiteInLanes(all, [&](const LaneSites& lanes) { store(exponential(load(a, lanes)), a, lanes); });
}
} // namespace Kestrel
