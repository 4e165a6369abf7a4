// The exponential of the algebra of SU(3), as a series.
#pragma once

#include "util/gauge/reunit.h"

namespace Kestrel {
// For a traceless anti-Hermitian a: a becomes the sum of a^n / n! up to n = 12. With REUNIT_LABEL the result is brought
// back to SU(3), and one that is further than 1e-5 from it ends the run; that is collective.
void expsu3(LatticeColorMatrix& a, Reunitarize opt);
} // namespace Kestrel
