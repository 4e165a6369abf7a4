// The exponential of the algebra of SU(3), as a series.
#pragma once

#include "util/gauge/reunit.h"

namespace Kestrel {
// Replaces a traceless anti-Hermitian a by exp(a), as the sum of a^n / n! up to n = 12. REUNIT_LABEL brings the result
// back to SU(3), and ends the run if a site is further than 1e-5 from it; then the call is collective.
void expsu3(LatticeColorMatrix& a, Reunitarize opt);
} // namespace Kestrel
