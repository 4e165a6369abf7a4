// Mesons made by a local current and seen by a vector or an axial current at the sink.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes sums over the time slices of `phases`, without phases, from slice t0 on. With A = gamma_5 S2 gamma_5 they are
//   tr[ A^+ Gamma(sink) S1 Gamma(source) ]
// and their point-split kin, in which one of the quarks comes over a link. "Vector_currents" has three of a kind: the
// gamma terms of the point-split current, the whole one, and for no_vec_cur of 3 and 4 also local ones.
// "Axial_currents" has the point-split and the local one along the decay direction. Collective.
void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group);
} // namespace Kestrel
