// Mesons made by a local current and seen by a vector or an axial current at the sink.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes meson correlators with a vector or an axial current at the sink, from slice t0 on and without momentum. For
// the quarks S1 and S2, with A = gamma_5 S2 gamma_5, a local current gives
//   tr[ A^+ Gamma(sink) S1 Gamma(source) ].
// In a point-split current one of the quarks comes over a link. "Vector_currents" has, each for three directions, the
// gamma terms of the point-split current, the whole of it, and for no_vec_cur of 3 and 4 also local ones.
// "Axial_currents" has the point-split and the local current along the decay direction. Collective.
void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group);
} // namespace Kestrel
