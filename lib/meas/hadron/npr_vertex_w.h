// Vertex functions for non-perturbative renormalisation.
#pragma once

#include "meas/hadron/link_paths.h"
#include "wren_wrenio.h"

namespace Kestrel {
// sum_x gamma_5 F(x)^+ gamma_5 Gamma(n) F_path(x), a matrix in spin and colour: one record for each chosen path and n.
// Collective.
void NprVertex(const LatticePropagator& F, const GaugeField& U, unsigned short MaxNLinks, LinkPattern<int> pattern,
               WrenFileWriter& file);

// With blanks between the numbers.
StandardOutputStream& operator<<(StandardOutputStream& out, const multi1d<int>& numbers);
} // namespace Kestrel
