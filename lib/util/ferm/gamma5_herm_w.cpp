/*
 * Takes the adjoint in spin and colour at each site, between two factors of gamma_5, which is
 * Gamma(15).
 */
#include "util/ferm/gamma5_herm_w.h"

namespace Kestrel {
LatticePropagator gamma5Herm(const LatticePropagator& q) { return Gamma(15) * adj(q) * Gamma(15); }
} // namespace Kestrel
