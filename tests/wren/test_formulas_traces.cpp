// Traces of products: the correlators of mesons and baryons.
#include "formulas.h"

namespace formulas {

// clang-format off
TEST_F(Formulas, Traces)
{
  // Factors that carry the same index do not commute, so their order matters; u and S act on
  // different indices, colour and spin, and may change places. A partial trace leaves the other
  // index open: in `trace(S * traceColor(p * traceSpin(q)))` the spin trace of q is a colour
  // matrix, the colour trace of its product with p is a spin matrix, and the outer trace makes a
  // number of that. `-k * l * k * l` is one signed weight for each site: k = 2 and l = 3 give -36.
  // Note that adj(u * p) equals adj(p) * adj(u).
  FIELD(c, t = -trace(p * S * q * u * N))
  FIELD(c, t = -trace(u * p * S * adj(q) * N))
  FIELD(c, t = -k * trace(adj(P) * Q))
  FIELD(c, t = -k * l * k * l * trace(adj(P) * Q))
  FIELD(c, t = trace(adj(p) * (Gamma(14) * q * Gamma(5))))
  FIELD(c, t = trace(adj(p) * (Gamma(8) * q)))
  FIELD(c, t = trace(adj(p) * q))
  FIELD(c, t = trace(adj(P) * Q))
  FIELD(c, t = trace(adj(p) * Gamma(11) * q * Gamma(1)))
  FIELD(c, t = trace(adj(p) * Gamma(13)))
  FIELD(c, t = trace(p * Gamma(6) * q * Gamma(9)))
  FIELD(c, t = trace(p * Gamma(2) * q * Gamma(7)) + trace(r * Gamma(12) * p * Gamma(10)))
  FIELD(c, t = trace(p * Gamma(4) * q * Gamma(15)) - trace(r * Gamma(0) * p * Gamma(3)))
  FIELD(c, t = trace(p * Gamma(14)))
  FIELD(c, t = trace(adj(u * p) * (q + Gamma(5) * r) * Gamma(8)))
  FIELD(c, t = trace(u * S * adj(p)))
  FIELD(c, t = trace(S * u * adj(p)) * trace(N * q))
  FIELD(c, t = traceColor(peekSpin(p, 1, 3) * peekSpin(q, 2, 0)))
  FIELD(c, t = traceColor(u * traceSpin(p)))
  FIELD(c, t = trace(traceColor(adj(p) * u) * S * traceColor(q) * N))
  FIELD(c, t = trace(p * (Gamma(11) * q * Gamma(1))))
  FIELD(c, t = trace(p * q))
  FIELD(c, t = trace(S * traceColor(p * traceSpin(q))))
  FIELD(c, t = trace(S * traceColor(p * traceSpin(q))) + trace(N * traceColor(r * p)))
  FIELD(c, t = k * trace(P * adj(Q)))
  FIELD(c, t = 2.0 * (trace(adj(p) * Gamma(13) * Gamma(6) * q) - trace(adj(r) * Gamma(9) * p) + trace(adj(q) * Gamma(2) * Gamma(7) * r) + trace(adj(p) * Gamma(12) * q)))
  FIELD(c, t += trace(S * traceColor(p * traceSpin(q))))
  FIELD(c, t += trace(S * traceColor(p * q)))
  FIELD(c, t += traceSpin(S * M))
  FIELD(c, t -= trace(adj(p) * (q - Gamma(10) * r) * Gamma(4)))
  FIELD(c, t -= a * trace(p * Gamma(15) * q * Gamma(0)))
  FIELD(c, t = trace(adj(u) * p))
  FIELD(c, t = trace(adj(u) * v))
  FIELD(c, t = trace(adj(p) * Gamma(4) * u * q * Gamma(9)))
  FIELD(c, t = trace((p + q) * Gamma(3)))
  FIELD(c, t = trace(p * u * Gamma(6)))
  FIELD(c, t = trace(p * adj(q) * Gamma(11)))
  FIELD(c, t = trace(z * p * Gamma(13)))
  FIELD(c, t = trace(outerProduct(psi, chi)))
  FIELD(c, t = trace(p * Gamma(9) * adj(q)))
}
// clang-format on

} // namespace formulas
