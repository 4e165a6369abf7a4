// The gauge-covariant Klein-Gordon operator: mass_sq less the Laplacian.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// chi = (mass_sq - Lap) psi, with the Laplacian of all directions but j_decay. For propagators, staggered propagators,
// fermions and colour vectors; chi is another field than psi. Collective.
template <class T> void klein_gord(const GaugeField& u, const T& psi, T& chi, const Real& mass_sq, int j_decay);
} // namespace Kestrel
