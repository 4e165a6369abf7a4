// Two static-light mesons at a distance: the correlators that their potential is taken from.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// The light quarks start from x1 and x2, as the static ones do. Writes each meson alone, and the pair by the spin of
// its light quarks: direct ("A1"), exchanged ("A2") and by isospin. For sources on two slices it only says so.
// Collective.
void QlQlPOT(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const multi1d<int>& x1, const multi1d<int>& x2,
             const SftMom& phases, XMLWriter& xml, const std::string& xml_group);

inline void SpinTranspose(const LatticePropagator& in, LatticePropagator& out) { out = transposeSpin(in); }
} // namespace Kestrel
