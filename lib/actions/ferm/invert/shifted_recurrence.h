// The scalars by which one conjugate gradient on A also solves with A + shift.
#pragma once

namespace Kestrel {
// Lets a conjugate gradient on A solve (A + shift) psi = chi as well. With its iteration
//   r -= alpha A p,   p = r + beta p,   where alpha = |r|^2 / p^dag A p and beta = |new r|^2 / |old r|^2,
// step(alpha, beta) finds the scalars of the shifted one, whose direction q starts as chi and whose residual is zeta r:
//   psi += this->alpha q,   q = zeta r + this->beta q.
class ShiftedRecurrence
{
public:
  explicit ShiftedRecurrence(double shift) : shift(shift) {} // what is added to A, not negative

  void step(double alphaA, double betaA)
  {
    // zeta, the shifted residual in units of that of A, enters by ratios only: under a large shift it may underflow.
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
