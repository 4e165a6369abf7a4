// The scalars by which one conjugate gradient on A also solves with A + shift.
#pragma once

namespace Kestrel {
// Lets a conjugate gradient on A psi = chi also solve (A + shift) psi = chi, without applying A again. After each of
// its iterations, step() computes the numbers alpha, beta and zeta with which the shifted solution psi, at first 0, and
// its search direction q, at first chi, are updated from the residual r:
//   psi += alpha q,   q = zeta r + beta q.
class ShiftedRecurrence
{
public:
  explicit ShiftedRecurrence(double shift) : shift(shift) {} // what is added to A, not negative

  // Computes alpha, beta and zeta of the shifted system from the numbers alphaA and betaA of an iteration on A, which
  // did r -= alphaA A p and then p = r + betaA p.
  void step(double alphaA, double betaA)
  {
    // The new zeta over the old one, where zeta scales the shifted residual. Found without zeta, which may underflow.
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
