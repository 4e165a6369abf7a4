// The scalars by which one conjugate gradient on A also solves with A + shift.
#pragma once

namespace Kestrel {
// Finds the step sizes for (A + shift) psi = chi from those of a conjugate gradient on A psi = chi. step() takes alpha
// and beta of the latter, r -= alpha A p and p = r + beta p, and sets the members of this class, for
//   psi += alpha q,   q = zeta r + beta q,   which starts from q = chi.
class ShiftedRecurrence
{
public:
  explicit ShiftedRecurrence(double shift) : shift(shift) {} // what is added to A, not negative

  void step(double alphaA, double betaA)
  {
    // The new zeta by the old one. zeta itself may underflow under a large shift, and so does not enter.
    ratio = 1 / (1 + alphaA * (shift + lastBetaByAlpha * (1 - ratio)));
    lastBetaByAlpha = betaA / alphaA;
    zeta *= ratio;
    alpha = alphaA * ratio;
    beta = betaA * ratio * ratio;
  }

  double zeta = 1, alpha = 0, beta = 0;

private:
  double shift;
  double ratio = 1; // of zeta to that of the last step
  double lastBetaByAlpha = 0;
};
} // namespace Kestrel
