// The axial gauge, in which lines along one direction need no products.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u to the axial gauge, where only the last link of each line along d differs from 1: it is the line's
// Polyakov loop. u[d] then holds this loop at every site of the line, in place of the links. Collective.
void axGauge(GaugeField& u, int d);
} // namespace Kestrel
