// What every source of the measurement program stands on: the lattice library, its XML, and the program's namespace.
#pragma once

#include "wren.h"
#include "wren_xmlio_fields.h"

namespace Kestrel {
using namespace Wren;

using GaugeField = multi1d<LatticeColorMatrix>; // the links of the four directions, or a force on them

constexpr int tDir() { return 3; } // the direction of time

inline constexpr double twopi = 6.283185307179586;
inline constexpr double fuzz = 1e-10; // numbers up to this count as zero
} // namespace Kestrel
