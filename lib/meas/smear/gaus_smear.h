// Gauge-invariant Gaussian smearing of quark fields.
#pragma once

#include "actions/boson/operator/laplacian_steps.h"

namespace Kestrel {
// Smears chi with a Gaussian: chi becomes (1 + width^2 / (4 N) Lap)^N chi, which approaches exp(width^2 / 4 Lap) chi.
// Lap is the covariant Laplacian without the direction j_decay. Collective.
template <class T> void gausSmear(const GaugeField& u, OLattice<T>& chi, const Real& width, int N, int j_decay)
{
  const double w = toDouble(width);
  if (N > 0 && w != 0) laplacianSteps(u, chi, 1, w * w / (4.0 * N), N, j_decay);
}
} // namespace Kestrel
