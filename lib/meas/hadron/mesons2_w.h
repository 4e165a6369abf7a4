// Mesons of two quarks: their correlators for the sixteen products of gamma matrices.
#pragma once

#include "meas/hadron/hadron_correlators.h"

namespace Kestrel {
// Writes for every Gamma(n)
//   sum over x of slice t0 + t, with the phases of each momentum:  tr[ (gamma_5 S2 gamma_5)^+ Gamma(n) S1 Gamma(n) ]
// as "mesprop". Collective.
void mesons2(const LatticePropagator& quark_prop_1, const LatticePropagator& quark_prop_2, const SftMom& phases, int t0,
             XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
