// The gauge-covariant Klein-Gordon operator: mass_sq less the Laplacian.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// chi = (mass_sq - Lap) psi, with the gauge-covariant Laplacian of all directions but j_decay. T is a propagator, a
// staggered propagator, a fermion or a colour vector. Collective.
template <class T> void klein_gord(const GaugeField& u, const T& psi, T& chi, const Real& mass_sq, int j_decay);
} // namespace Kestrel
