/*
 * Carries a four-dimensional hopping term over to five-dimensional fields: slice() acts on each
 * slice by itself without mixing them, and because the slices share the same links, the force is
 * the sum of the forces from the slices.
 */
#include "lwldslash_array_w.h"

#include "slice_matrix.h"

namespace Kestrel {
namespace {
template <class... Checkerboard>
void sumOfForces(GaugeField& ds_u, const WilsonDslashBase& D, const multi1d<LatticeFermion>& chi,
                 const multi1d<LatticeFermion>& psi, PlusMinus isign, Checkerboard... cb)
{
  ds_u.resize(Nd);
  ds_u = zero;
  GaugeField term;
  // psi alone sets the number of slices, so chi needs at least as many; with none, ds_u stays
  // zero.
  for (int s = 0; s < psi.size(); ++s) {
    D.deriv(term, chi[s], psi[s], isign, cb...);
    ds_u += term;
  }
}
} // namespace

void WilsonDslashBaseArray::apply(Field& chi, const Field& psi, PlusMinus isign, int cb) const
{
  ensureSlices(chi, size());
  for (int s = 0; s < size(); ++s) apply(chi[s], psi[s], isign, cb);
}

void WilsonDslashBaseArray::deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const
{
  sumOfForces(ds_u, slice(), chi, psi, isign);
}

void WilsonDslashBaseArray::deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign, int cb) const
{
  sumOfForces(ds_u, slice(), chi, psi, isign, cb);
}

void WrenWilsonDslashArray::create(Handle<FermState<LatticeFermion>> state, int N5, const AnisoParam_t& aniso)
{
  if (!state->getFermBC()) abortRun("WilsonDslashArray: error: fbc is null");
  this->N5 = N5;
  D.create(state, aniso, N5);
}
} // namespace Kestrel
