// The exponential of the algebra of SU(3), exact up to rounding.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Replaces a traceless anti-Hermitian a by exp(a), exact up to rounding.
void eesu3(LatticeColorMatrix& a);
} // namespace Kestrel
