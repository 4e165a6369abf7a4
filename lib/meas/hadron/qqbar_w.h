// Meson blocks: a quark and an antiquark joined at the sink, with their spins and colours at the source left open.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Fills qqbar[momentum][slice from t0 on], which has that shape, with the sums of gamma_5 q2^+ q1. Collective.
void compute_qqbar(multi2d<Propagator>& qqbar, const LatticePropagator& q1, const LatticePropagator& q2,
                   const SftMom& phases, int t0);

// One record a momentum.
void write_qqbar(WrenFileWriter& file, const multi2d<Propagator>& qqbar, const SftMom& phases, const std::string& type,
                 const std::string& sink);
} // namespace Kestrel
