// The exponential of the algebra of SU(3), exact up to rounding or as a short series.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum ExpMat_t {
  EXPMAT_CLOSED = 0, // by eesu3
  EXPMAT_SERIES = 1, // by expsu3, and brought back to SU(3); collective
};

// Replaces a traceless anti-Hermitian a by exp(a), computed as `opt` says.
void expmat(LatticeColorMatrix& a, ExpMat_t opt);

namespace ExpMatEnv {
double getTime(); // seconds spent here since the program started
}
} // namespace Kestrel
