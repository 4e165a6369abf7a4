// The exponential of the algebra of SU(3), by the method of one's choice.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum ExpMat_t {
  EXPMAT_CLOSED = 0, // eesu3
  EXPMAT_SERIES = 1, // expsu3, brought back to SU(3); collective
};

// For a traceless anti-Hermitian a: a becomes exp(a).
void expmat(LatticeColorMatrix& a, ExpMat_t opt);

namespace ExpMatEnv {
double getTime(); // seconds spent here since the program started
}
} // namespace Kestrel
