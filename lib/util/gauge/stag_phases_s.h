// The signs of staggered fermions.
#pragma once

#include "kestrel.h"

namespace Kestrel::StagPhases {
// (-1) to the sum of the coordinates below mu, and of those above mu. Computed once a layout.
const LatticeInteger& alpha(int mu);
const LatticeInteger& beta(int mu);
} // namespace Kestrel::StagPhases
