// The axial gauge, in which lines along one direction need no products.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u to the axial gauge along d, where all links along d are 1 except at the lattice's edge. Careful: in
// place of these links, u[d] gets at every site the Polyakov loop of its line. Collective.
void axGauge(GaugeField& u, int d);
} // namespace Kestrel
