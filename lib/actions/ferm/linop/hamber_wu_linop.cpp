#include "hamber_wu_linop.h"

#include "util/gauge/neighbors.h"

namespace Kestrel {
void UnprecHamberWuLinOp::create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& u0)
{
  D.create(state);
  diagCoeff = Nd + toDouble(Mass);
  hopCoeff = -2 / (3 * toDouble(u0));
  const GaugeField& u = state->getLinks();
  twoHopLinks.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) twoHopLinks[mu] = (1.0 / (12.0 * u0 * u0)) * u[mu] * shift(u[mu], FORWARD, mu);
}

void UnprecHamberWuLinOp::operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const
{
  for (int cb = 0; cb < 2; ++cb) D.apply(chi, diagCoeff, psi, hopCoeff, psi, isign, cb);

  // Neighbours of neighbours are read where they lie: one pass over the fields for each direction.
  const auto sign = scalar(scalar(RScalar(double(isign))));
  unrolled<Nd>([&](auto mu) {
    const LatticeColorMatrix& u2 = twoHopLinks[mu];
    const auto forward = u2 * neighbor(neighbor(psi, FORWARD, mu), FORWARD, mu);
    const auto backward = neighbor(neighbor(adj(u2) * psi, BACKWARD, mu), BACKWARD, mu);
    forEachSite(all, [&](int site) {
      const auto f = valueAt(forward, site), b = valueAt(backward, site), both = f + b;
      chi.elem(site) = chi.elem(site) + both + both + sign * (gammaOfDirection[mu] * (b - f));
    });
  });
  getFermBC().modifyF(chi);
}
} // namespace Kestrel
