// The axial gauge, in which lines along one direction need no products.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u to the axial gauge, in which all links along d are 1 but the last of each line, which is the line's
// Polyakov loop. In place of these links u[d] holds that loop, at every site of the line. Collective.
void axGauge(GaugeField& u, int d);
} // namespace Kestrel
