// The exponential of a traceless Hermitian matrix Q as a polynomial: exp(iQ) = f0 + f1 Q + f2 Q^2.
#pragma once

#include "kestrel.h"

namespace Kestrel {
using ThreeComplex = std::array<RComplex<double>, 3>;

struct ExpDerivatives
{
  ThreeComplex b1, b2; // of f0, f1, f2 by c1 and by c0
};

// From c0 = det Q = tr Q^3 / 3 and c1 = tr Q^2 / 2. Derivatives are computed where they are asked for.
ThreeComplex expCoefficients(double c0, double c1, ExpDerivatives* derivatives = nullptr);
} // namespace Kestrel
