// Two static-light mesons at a distance: the correlators that their potential is taken from.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes the correlators of two static-light mesons that start from x1 and x2: of each meson alone, and of the pair
// with its light quarks direct ("A1") or exchanged ("A2"), with isospin 1 (A1 + A2) and with isospin 0 (A1 - A2).
// Writes nothing if x1 and x2 lie on different time slices. Collective.
void QlQlPOT(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop_1,
             const LatticePropagator& quark_prop_2, const multi1d<int>& x1, const multi1d<int>& x2,
             const SftMom& phases, XMLWriter& xml, const std::string& xml_group);

inline void SpinTranspose(const LatticePropagator& in, LatticePropagator& out) { out = transposeSpin(in); }
} // namespace Kestrel
