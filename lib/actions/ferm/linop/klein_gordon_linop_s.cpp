/*
 * Applies and differentiates a nearest-neighbour operator with the coefficients that create
 * prepares; spatial hops carry the anisotropy factor, those along t_dir do not.
 */
#include "klein_gordon_linop_s.h"

#include "util/gauge/neighbors.h"
#include "wilson_dslash.h"

namespace Kestrel {
void KleinGordonLinOp::create(Handle<FermState<Field>> state, const Real& Mass, const AnisoParam_t& aniso)
{
  this->state = state;
  fbc = state->getFermBC();
  if (!fbc) abortRun("KleinGordonLinOp: error - fbc is null");
  const double ff = anisoFactor(aniso);
  // A constant field on unit links is left with just the mass: at ff = 1, 4 + m from here less 8 *
  // 0.5 from the hops.
  diagonal = 1 + 3 * ff + toDouble(Mass);
  for (int mu = 0; mu < Nd; ++mu) hopping[mu] = -0.5 * (mu == aniso.t_dir ? 1 : ff);
}

void KleinGordonLinOp::operator()(Field& chi, const Field& psi, PlusMinus) const
{
  const GaugeField& u = state->getLinks();
  // Summed in a separate field, so that chi may be psi, which every direction reads again.
  Field sum = diagonal * psi;
  for (int mu = 0; mu < Nd; ++mu)
    sum += hopping[mu] * (u[mu] * neighbor(psi, FORWARD, mu) + neighbor(adj(u[mu]) * psi, BACKWARD, mu));
  chi = std::move(sum);
  fbc->modifyF(chi);
}

void KleinGordonLinOp::deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("unknown case");
  ds_u.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) ds_u[mu] = hopping[mu] * traceSpin(outerProduct(neighbor(psi, FORWARD, mu), chi));
  fbc->zero(ds_u);
}
} // namespace Kestrel
