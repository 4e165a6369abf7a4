// Meson blocks: a quark and an antiquark joined at the sink, with their spins and colours at the source left open.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Computes meson blocks: qqbar[momentum][t] becomes the sum of gamma_5 q2^+ q1 over slice t0 + t, with the phases of
// the momentum. The caller gives qqbar its size. Collective.
void compute_qqbar(multi2d<Propagator>& qqbar, const LatticePropagator& q1, const LatticePropagator& q2,
                   const SftMom& phases, int t0);

// Writes meson blocks (quark and antiquark joined at the sink, open at the source) to a file, one record a momentum.
void write_qqbar(WrenFileWriter& file, const multi2d<Propagator>& qqbar, const SftMom& phases, const std::string& type,
                 const std::string& sink);
} // namespace Kestrel
