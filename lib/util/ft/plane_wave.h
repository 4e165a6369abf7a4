// Plane waves along one direction of the lattice, of which those of the whole lattice are products.
#pragma once

#include "kestrel.h"

#include <vector>

namespace Kestrel {
using PlaneWave = std::vector<RComplex<double>>;

// exp(2 pi i p (x - origin) / L) for x from 0 to L - 1, L the extent of the lattice along mu.
PlaneWave planeWave(int mu, int p, int origin);
} // namespace Kestrel
