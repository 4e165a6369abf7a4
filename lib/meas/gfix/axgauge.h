// The axial gauge, in which lines along one direction need no products.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Transforms u so that the links along d are 1, but for the last of each line, which is then the line's Polyakov loop.
// In place of those, every link along d holds that loop. Collective.
void axGauge(GaugeField& u, int d);
} // namespace Kestrel
