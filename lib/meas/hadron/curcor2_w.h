// Mesons made by a local current and seen by a vector or an axial current at the sink.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes correlators of mesons at rest, from slice t0 on, with a current at the sink. no_vec_cur counts the vector
// currents in space: 2 (point-split, conserved), 3 (and local tensor) or 4 (and local vector). The axial currents are
// the point-split and the local one, along the decay direction. Collective.
void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group);
} // namespace Kestrel
