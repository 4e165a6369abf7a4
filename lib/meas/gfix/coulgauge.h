// Coulomb and Landau gauge.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fixes u to Coulomb gauge, or to Landau gauge if j_decay is no direction: applies the transformation g that makes the
// mean real trace of the links largest, those along j_decay left out. Stops after the sweep that changes this mean by
// no more than the fraction GFAccu, or after GFMax sweeps; n_gf is their number. With OrDo every rotation's angle is
// multiplied by OrPara (overrelaxation). Collective.
void coulGauge(GaugeField& u, LatticeColorMatrix& g, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo,
               const Real& OrPara);
void coulGauge(GaugeField& u, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo, const Real& OrPara);

// The bare anisotropy. Its square weighs the links along tDir() in the mean trace that gauge fixing maximises.
inline Real xi_0() { return 1.0; }
} // namespace Kestrel
