// Writes propagators in the Smew format.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Writes a propagator and its kappa in the Smew format. Any failure ends the run.
void writeSmewQprop(const LatticePropagator& q, const std::string& file, const Real& kappa);
} // namespace Kestrel
