// Staggered fields.
#include "formulas.h"

namespace formulas {

// clang-format off
TEST_F(Formulas, StaggeredFermion)
{
  // The long conditions repeat their terms, which must not change the choice of sites. With k = 6
  // and l = 4 the one ending in `k / 3 == 2` holds: 3 % 2 = 1, 2 % 3 = 2 and 6 / 3 = 2. Since tau
  // is the other branch, sites that fail the condition take tau's value and not sigma's.
  FIELD(tau, t = -sigma)
  FIELD(tau, t = where((k + l + k + l) % 3 == 2 && k == 3, sigma, tau))
  FIELD(tau, t = where((k + l + k + l) % 3 == 2, sigma, tau))
  FIELD(tau, t = where((k - 3) % 2 == 1 && (l - 2) % 3 == 2 && ((k - 3) % 2 == 1 && (l - 2) % 3 == 2) && (k / 3 - 2) % 3 == 2, sigma, tau))
  FIELD(tau, t = where((k - 3) % 2 == 1 && (l - 2) % 3 == 2 && ((k - 3) % 2 == 1 && (l - 2) % 3 == 2) && k / 3 == 2, sigma, tau))
  FIELD(tau, t = where((k - 3) % 2 == 1 && (l - 2) % 3 == 2 && ((k - 3) % 2 == 1 && (l - 2) % 3 == 2), sigma, tau))
  FIELD(tau, t = where((k - 3) % 2 == 1, sigma, tau))
  FIELD(tau, t = where(k == 3, sigma, tau))
  FIELD(tau, t = u * sigma)
  FIELD(tau, t = sigma)
  FIELD(tau, t = sigma + tau)
  FIELD(tau, t = sigma + a * tau)
  FIELD(tau, t = sigma - tau)
  FIELD(tau, t = adj(u) * sigma)
  FIELD(tau, t = a * sigma)
  FIELD(tau, t = a * sigma + b * tau)
  FIELD(tau, t = 2.0 * a * sigma)
  FIELD(tau, t = 2.0 * a * sigma - tau)
  FIELD(tau, t += z * sigma)
  FIELD(tau, t += u * sigma)
  FIELD(tau, t += sigma)
  FIELD(tau, t += a * sigma)
  FIELD(tau, t -= z * sigma)
  FIELD(tau, t -= u * sigma)
  FIELD(tau, t -= sigma)
  FIELD(tau, t -= a * sigma)
  FIELD(tau, t *= a)
  FIELD(tau, pokeSpin(t, f, 0))
}

TEST_F(Formulas, StaggeredPropagator)
{
  // `t -= u * P + Q` takes away the whole sum, Q included. Scaling by x differs from site to site,
  // scaling by a does not. The only spin indices used with these fields are 0.
  FIELD(Q, t = u * P)
  FIELD(Q, t = u * P + Q)
  FIELD(Q, t = P)
  FIELD(Q, t = P * a)
  FIELD(Q, t = P - Q)
  FIELD(Q, t = adj(u) * P)
  FIELD(Q, t = 2.0 * (P + Q))
  FIELD(Q, t += P)
  FIELD(Q, t += a / 2.0 * P)
  FIELD(Q, t -= u * P + Q)
  FIELD(Q, t -= P)
  FIELD(Q, t *= x)
  FIELD(Q, t *= a)
  FIELD(Q, pokeSpin(t, u, 0, 0))
}

TEST_F(Formulas, SinglePrecision)
{
  // Assigning u, p or P to a single precision target rounds each number, while uF and pF are
  // copied without loss. A poke sets one component and leaves the others, so t's earlier contents
  // belong to the result.
  FIELD(uF, t = peekSpin(pF, 1, 3))
  FIELD(uF, t = peekSpin(PF, 0, 0))
  FIELD(uF, t = u)
  FIELD(uF, t = uF)
  FIELD(uF, pokeColor(t, peekColor(fF, 2), 1, 2))
  FIELD(fF, t = peekSpin(psiF, 3))
  FIELD(fF, t = peekSpin(sigmaF, 0))
  FIELD(fF, pokeColor(t, peekColor(uF, 0, 2), 2))
  FIELD(pF, t = p)
  FIELD(pF, t = pF)
  FIELD(pF, pokeSpin(t, uF, 3, 1))
  FIELD(PF, t = P)
  FIELD(PF, pokeSpin(t, uF, 0, 0))
  FIELD(psiF, pokeSpin(t, fF, 2))
  FIELD(sigmaF, pokeSpin(t, fF, 0))
}

// clang-format on

} // namespace formulas
