// Coulomb and Landau gauge.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fixes u to Coulomb gauge in the slices across j_decay, or to Landau gauge if j_decay is no direction; g gets the
// transformation. Stops after the sweep that changes the mean trace of the links by no more than the fraction GFAccu,
// at the latest after GFMax sweeps; n_gf gets their number. With OrDo every rotation is overrelaxed: its angle is
// multiplied by OrPara. Collective.
void coulGauge(GaugeField& u, LatticeColorMatrix& g, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo,
               const Real& OrPara);
void coulGauge(GaugeField& u, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo, const Real& OrPara);

// The bare anisotropy. Its square weighs the links along tDir() in the mean trace that tells when gauge fixing has
// converged.
inline Real xi_0() { return 1.0; }
} // namespace Kestrel
