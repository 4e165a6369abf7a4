/*
 * Prepares the links for the Wilson hopping kernel and computes the derivative of the hopping
 * term. create() has to run before the other calls, since it sets the boundary condition, the
 * anisotropy and the kernel that they use. The force applies the same anisotropy factors that
 * create() multiplies into the links.
 */
#include "wilson_dslash.h"

namespace Kestrel {
void WilsonDslashBase::deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                             PlusMinus isign) const
{
  GaugeField other;
  deriv(ds_u, chi, psi, isign, 0);
  deriv(other, chi, psi, isign, 1);
  ds_u += other;
}

void WilsonDslashBase::deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign,
                             int cb) const
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("unknown case");
  const AnisoParam_t& aniso = getAnisoParam();
  ds_u.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    const double weight = mu == aniso.t_dir ? 1 : anisoFactor(aniso);
    // With isign as +1 or -1, PLUS projects with 1 - gamma_mu and MINUS with 1 + gamma_mu, as in
    // the forward hop.
    const LatticeFermion next = shift(psi - double(isign) * (Gamma(1 << mu) * psi), FORWARD, mu);
    ds_u[mu][rb[cb]] = weight * traceSpin(outerProduct(next, chi));
    // Clearing the other checkerboard lets the full derivative add its two halves.
    ds_u[mu][rb[1 - cb]] = zero;
  }
  getFermBC().zero(ds_u);
}

void WrenWilsonDslash::create(Handle<FermState<LatticeFermion>> state, const AnisoParam_t& aniso, int lanes)
{
  this->aniso = aniso;
  fbc = state->getFermBC();
  if (!fbc) abortRun("WilsonDslash: error: fbc is null");
  const GaugeField& links = state->getLinks();
  if (!aniso.anisoP) {
    hop = WilsonHop(links, lanes);
    return;
  }
  // The factors go into a copy, so the state's own links stay unscaled.
  GaugeField u = links;
  for (int mu = 0; mu < u.size(); ++mu)
    if (mu != aniso.t_dir) u[mu] *= anisoFactor(aniso);
  hop = WilsonHop(u, lanes);
}

void WrenWilsonDslash::apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const
{
  if (isign == PLUS || isign == MINUS) hop.apply(chi, psi, isign, cb);
}
} // namespace Kestrel
