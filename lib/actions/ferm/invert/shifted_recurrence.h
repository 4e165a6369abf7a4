// The scalars by which one conjugate gradient on A also solves with A + shift.
#pragma once

namespace Kestrel {
// Lets a conjugate gradient on A psi = chi also solve (A + shift) psi = chi, without applying A again. After each of
// its iterations, r -= alpha A p and p = r + beta p, call step(alpha, beta). That sets the members alpha, beta and zeta
// for the shifted solution psi and its search direction q, which starts from chi:
//   psi += alpha q,   q = zeta r + beta q.
class ShiftedRecurrence
{
public:
  explicit ShiftedRecurrence(double shift) : shift(shift) {} // what is added to A, not negative

  void step(double alphaA, double betaA)
  {
    // The ratio of the new zeta to the old one, found without zeta itself, which may underflow under a large shift.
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
