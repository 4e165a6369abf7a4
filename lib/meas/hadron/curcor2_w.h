// Mesons made by a local current and seen by a vector or an axial current at the sink.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes meson correlators with a vector or an axial current at the sink, from slice t0 on and without momentum.
// "Vector_currents" holds the first no_vec_cur of four currents, each for the three directions mu of space: point-split
// without and with the Wilson term, local with gamma_mu gamma_t (up to a sign) and with gamma_mu. "Axial_currents"
// holds the point-split and the local current along the decay direction t. Collective.
void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group);
} // namespace Kestrel
