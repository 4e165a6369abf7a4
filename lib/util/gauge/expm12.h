// The exponential of any colour matrix, as a series.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Replaces a by its exponential: the sum of a^n / n! up to n = 12.
void expm12(LatticeColorMatrix& a);
} // namespace Kestrel
