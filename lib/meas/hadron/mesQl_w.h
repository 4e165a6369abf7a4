// The meson of a static quark and a light antiquark.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes "HeavyLight", the correlator of a static quark Q and a light antiquark S from the source's slice on:
//   tr[ Q (1 + gamma_4) / 2 S^+ ].
// Collective.
void Qlbar(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& quark_prop, const multi1d<int>& src_coord,
           const SftMom& phases, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
