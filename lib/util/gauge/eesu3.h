// The exponential of the algebra of SU(3), in closed form.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// For a traceless anti-Hermitian a: a becomes exp(a), exact up to rounding.
void eesu3(LatticeColorMatrix& a);
} // namespace Kestrel
