// Vertex functions for non-perturbative renormalisation.
#pragma once

#include "meas/hadron/link_paths.h"
#include "wren_wrenio.h"

namespace Kestrel {
// Writes the vertex functions sum_x gamma_5 F(x)^+ gamma_5 Gamma(n) F_path(x), matrices in spin and colour. F_path is
// the propagator F carried along a path of links. There is one record for each n and each path that pattern chooses.
// Collective.
void NprVertex(const LatticePropagator& F, const GaugeField& U, unsigned short MaxNLinks, LinkPattern<int> pattern,
               WrenFileWriter& file);

// Prints the numbers with blanks between them.
StandardOutputStream& operator<<(StandardOutputStream& out, const multi1d<int>& numbers);
} // namespace Kestrel
