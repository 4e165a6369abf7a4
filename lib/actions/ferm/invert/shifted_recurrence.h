// The scalars by which one conjugate gradient on A solves A + shift as well.
#pragma once

namespace Kestrel {
// An iteration on A is
//   r -= alpha A p,   p = r + beta p,   with alpha = |r|^2 / p^dag A p and beta = |new r|^2 / |old r|^2.
// The residual of the shifted system is zeta r at all times. After step(alpha, beta) its iteration, from psi = 0 and
// p = the source, is
//   psi += this->alpha p,   p = zeta r + this->beta p.
class ShiftedRecurrence
{
public:
  explicit ShiftedRecurrence(double shift) : shift(shift) {} // relative to A, and not negative

  void step(double alphaA, double betaA)
  {
    // Ratios of zetas only: zeta itself may underflow under a large shift.
    ratio = 1 / (1 + alphaA * (shift + lastBetaByAlpha * (1 - ratio)));
    lastBetaByAlpha = betaA / alphaA;
    zeta *= ratio;
    alpha = alphaA * ratio;
    beta = betaA * ratio * ratio;
  }

  double zeta = 1, alpha = 0, beta = 0;

private:
  double shift;
  double ratio = 1; // of zeta to the one before
  double lastBetaByAlpha = 0;
};
} // namespace Kestrel
