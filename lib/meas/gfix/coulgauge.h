// Coulomb and Landau gauge.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fixes u to Coulomb gauge in the slices across j_decay, or to Landau gauge if j_decay is no direction. g gets the
// transformation, n_gf the number of sweeps. Stops when a sweep changes the mean trace of the links by a fraction of at
// most GFAccu, or after GFMax sweeps. OrDo turns on overrelaxation, which multiplies the angle of every rotation by
// OrPara. Collective.
void coulGauge(GaugeField& u, LatticeColorMatrix& g, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo,
               const Real& OrPara);
void coulGauge(GaugeField& u, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo, const Real& OrPara);

// The bare anisotropy. Its square weighs the links along tDir() in the mean trace that tells when gauge fixing has
// converged.
inline Real xi_0() { return 1.0; }
} // namespace Kestrel
