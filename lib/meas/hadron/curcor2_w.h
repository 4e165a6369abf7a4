// Mesons made by a local current and seen by a vector or an axial current at the sink.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes meson correlators with a vector or an axial current at the sink, from slice t0 on and without momentum. The
// vector currents are the first no_vec_cur of these, each in the three directions of space:
//   point-split, conserved, local tensor, local vector.
// The axial currents are the point-split and the local one, along the decay direction. Collective.
void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group);
} // namespace Kestrel
