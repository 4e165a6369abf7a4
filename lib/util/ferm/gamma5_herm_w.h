// The gamma_5-hermitian conjugate.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// gamma_5 q^+ gamma_5: the propagator from the sink back to the source.
LatticePropagator gamma5Herm(const LatticePropagator& q);
} // namespace Kestrel
