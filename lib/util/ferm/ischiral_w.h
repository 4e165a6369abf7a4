// Whether a fermion field is an eigenvector of gamma5.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum Chirality : int { CH_MINUS = -1, CH_NONE = 0, CH_PLUS = 1 };

// Up to a share of fuzz in the squared norm. The zero field is CH_MINUS.
Chirality isChiralVector(const LatticeFermion& chi);
} // namespace Kestrel
