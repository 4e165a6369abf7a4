#include "asqtad_links_s.h"

#include "util/gauge/neighbors.h"

namespace Kestrel {
// With S_nu the sum of the upper and the lower staple across nu, and three different directions other than mu,
//   fat = c1 U + sum_sigma S_sigma (c3 U + sum_rho S_rho (c5 U + c7 S_nu U)).
// The Lepage paths ride on the outer staples. So a link costs 48 products.
void Fat7_Links(const GaugeField& u, GaugeField& u_fat, Real u0)
{
  const double u2 = toDouble(u0 * u0);
  const double c1 = 5.0 / 8, c3 = -1 / (16 * u2), c5 = -c3 / (4 * u2), c7 = -c5 / (6 * u2), cL = c3 / u2;

  GaugeField ahead(Nd), upper(Nd), lower(Nd);
  LatticeColorMatrix inner, middle;
  const auto up = [&](int nu, const auto& W) { return u[nu] * neighbor(W, FORWARD, nu) * adj(ahead[nu]); };
  const auto down = [&](int nu, const auto& W) { return neighbor(adj(u[nu]) * W * ahead[nu], BACKWARD, nu); };

  for (int mu = 0; mu < Nd; ++mu) {
    for (int nu = 0; nu < Nd; ++nu) {
      if (nu == mu) continue;
      ahead[nu] = neighbor(u[nu], FORWARD, mu);
      upper[nu] = up(nu, u[mu]);
      lower[nu] = down(nu, u[mu]);
    }
    u_fat[mu] = c1 * u[mu];
    for (int sigma = 0; sigma < Nd; ++sigma) {
      if (sigma == mu) continue;
      middle = c3 * u[mu];
      for (int rho = 0; rho < Nd; ++rho) {
        if (rho == mu || rho == sigma) continue;
        const int nu = 0 + 1 + 2 + 3 - mu - sigma - rho;
        inner = c5 * u[mu] + c7 * (upper[nu] + lower[nu]);
        middle += up(rho, inner) + down(rho, inner);
      }
      u_fat[mu] += up(sigma, middle + cL * upper[sigma]) + down(sigma, middle + cL * lower[sigma]);
    }
  }
}

void Triple_Links(const GaugeField& u, GaugeField& u_triple, Real u0)
{
  const Real cN = -1 / (24 * u0 * u0);
  for (int mu = 0; mu < Nd; ++mu) {
    const LatticeColorMatrix twoLinks = u[mu] * neighbor(u[mu], FORWARD, mu);
    u_triple[mu] = cN * (u[mu] * neighbor(twoLinks, FORWARD, mu));
  }
}
} // namespace Kestrel
