// The axial gauge, in which lines along one direction need no products.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u to the axial gauge along d. Careful: u[d] then holds the Polyakov loop through every site, and not the
// links along d, which are 1 except at the lattice's edge. Collective.
void axGauge(GaugeField& u, int d);
} // namespace Kestrel
