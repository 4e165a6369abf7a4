// Whether a fermion field is an eigenvector of gamma5.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum Chirality : int { CH_MINUS = -1, CH_NONE = 0, CH_PLUS = 1 };

// CH_PLUS or CH_MINUS if chi is an eigenvector of gamma5 up to rounding, else CH_NONE. The zero field is CH_MINUS.
Chirality isChiralVector(const LatticeFermion& chi);
} // namespace Kestrel
