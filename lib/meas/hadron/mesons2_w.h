// Mesons of two quarks: their correlators for the sixteen products of gamma matrices.
#pragma once

#include "meas/hadron/hadron_correlators.h"

namespace Kestrel {
// Writes the meson correlators of two quarks S1 and S2 as "mesprop", for every Gamma(n) and momentum p: at time t the
// sum over slice t0 + t of
//   phase_p(x) tr[ (gamma_5 S2 gamma_5)^+ Gamma(n) S1 Gamma(n) ].
// Collective.
void mesons2(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SftMom& phases, int t0,
             XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
