// Mesons made by a local current and seen by a vector or an axial current at the sink.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes correlators of mesons at rest, from slice t0 on, with a current at the sink. The vector currents in space are
// the first no_vec_cur (2 to 4) of: point-split, conserved, local tensor, local vector. The axial currents, along the
// decay direction, are point-split and local. Collective.
void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group);
} // namespace Kestrel
