// The exponential of a traceless Hermitian matrix Q as a polynomial: exp(iQ) = f0 + f1 Q + f2 Q^2.
#pragma once

#include "kestrel.h"

namespace Kestrel {
using ThreeComplex = std::array<RComplex<double>, 3>;

struct ExpDerivatives
{
  ThreeComplex b1, b2; // the derivatives of f0, f1, f2: b1 by c1, b2 by c0
};

// f0, f1 and f2 in exp(iQ) = f0 + f1 Q + f2 Q^2, for a traceless Hermitian Q with c0 = det Q and c1 = tr Q^2 / 2.
// Computes the derivatives only if they are asked for.
ThreeComplex expCoefficients(double c0, double c1, ExpDerivatives* derivatives = nullptr);
} // namespace Kestrel
