#include "util/gauge/mesfield.h"

#include "util/gauge/neighbors.h"

namespace Kestrel {
namespace {
// Q - Q^+ over 8 for the plane of u and v, in six products a site. The staples that close a link, the upper less the
// lower one, serve two plaquettes at each of its ends.
void fieldStrength(LatticeColorMatrix& f, const LatticeColorMatrix& u, const LatticeColorMatrix& v, int mu, int nu)
{
  const auto uUp = neighbor(u, FORWARD, nu), vRight = neighbor(v, FORWARD, mu);
  const LatticeColorMatrix staples = vRight * adj(uUp) * adj(v) - neighbor(adj(vRight) * (adj(u) * v), BACKWARD, nu);

  const auto q = u * staples + neighbor(staples * u, BACKWARD, mu);
  const auto eighth = scalar(scalar(RScalar(0.125)));
  forEachSite(all, [&](int i) {
    const ColorMatrixOf<double> Q = valueAt(q, i);
    f.elem(i) = eighth * (Q - adj(Q));
  });
}
} // namespace

void mesField(multi1d<LatticeColorMatrix>& f, const multi1d<LatticeColorMatrix>& u)
{
  f.resize(Nd * (Nd - 1) / 2);
  int k = 0;
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = mu + 1; nu < Nd; ++nu) fieldStrength(f[k++], u[mu], u[nu], mu, nu);
}
} // namespace Kestrel
