// The axial gauge, in which lines along one direction need no products.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u to the axial gauge, where all links on a line along d are 1 except for the last one, which is the line's
// Polyakov loop P. u[d] gets P at every site of the line, in place of the links. Collective.
void axGauge(GaugeField& u, int d);
} // namespace Kestrel
