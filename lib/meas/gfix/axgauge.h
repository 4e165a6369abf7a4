// The axial gauge, in which lines along one direction need no products.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u to the axial gauge. There the links along d are 1, except that the last one on each line is the line's
// Polyakov loop P. Instead of these links, u[d] holds P at every site of the line. Collective.
void axGauge(GaugeField& u, int d);
} // namespace Kestrel
