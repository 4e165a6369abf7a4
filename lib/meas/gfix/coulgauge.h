// Coulomb and Landau gauge.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u by the g that makes the mean real trace of the links largest: of all directions but j_decay (Coulomb),
// or of all if that is none (Landau). Sweeps, n_gf in the end, until that mean changes by no more than the fraction
// GFAccu, or GFMax times. With OrDo the rotations' angles are multiplied by OrPara. Collective.
void coulGauge(GaugeField& u, LatticeColorMatrix& g, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo,
               const Real& OrPara);
void coulGauge(GaugeField& u, int& n_gf, int j_decay, const Real& GFAccu, int GFMax, bool OrDo, const Real& OrPara);

// The bare anisotropy, whose square weighs the links along tDir() in that mean.
inline Real xi_0() { return 1.0; }
} // namespace Kestrel
