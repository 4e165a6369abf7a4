// The quark propagators of several sites side by side, for contractions: every product then fills the vector registers.
#pragma once

#include "kestrel.h"
#include "wren_lanes_sites.h"

namespace Kestrel {
using LanePropagator = PropagatorOf<Lanes>; // 18 kB with eight lanes
using LaneComplex = RComplex<Lanes>;
} // namespace Kestrel
