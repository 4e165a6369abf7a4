// Mesons made by a local current and seen by a vector or an axial current at the sink.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes the sums over the time slices of `phases`, without phases, from slice t0 on: 3 no_vec_cur vector currents, 3
// for each kind, and 2 axial ones. The kinds are point-split currents, of the gamma terms alone and whole, and for 3
// and 4 also local ones. Collective.
void curcor2(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const SftMom& phases, int t0, int no_vec_cur, XMLWriter& xml,
             const std::string& xml_group);
} // namespace Kestrel
