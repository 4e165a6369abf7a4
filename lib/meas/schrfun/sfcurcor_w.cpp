/*
 * One lambda serves both correlators: it transforms a real density, keeps the real part at entry 0
 * of the momenta, and resizes its output.
 */
#include "meas/schrfun/sfcurcor_w.h"

namespace Kestrel {
void SFcurcor(const LatticePropagator& H, multi1d<Real>& fP, multi1d<Real>& fA, const SftMom& phases)
{
  const auto project = [&phases](multi1d<Real>& f, const LatticeReal& density) {
    const multi2d<Complex> sums = phases.sft(density);
    f.resize(phases.numSlices());
    for (int t = 0; t < f.size(); ++t) f[t] = real(sums[0][t]);
  };
  project(fP, localNorm2(H));
  // The bit of direction j selects its matrix: j = 3 gives Gamma(8).
  project(fA, -localInnerProductReal(H, Gamma(1 << phases.decayDir()) * H));
}
} // namespace Kestrel
