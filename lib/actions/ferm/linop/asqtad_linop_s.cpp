#include "asqtad_linop_s.h"

#include "asqtad_hop_s.h"

namespace Kestrel {
using Site = LaneStaggeredFermion::Site;

const AsqtadHop& AsqtadConnectStateBase::hop() const
{
  if (!kernel) kernel = Handle<AsqtadHop>(new AsqtadHop(getFatLinks(), getTripleLinks()));
  return *kernel;
}

// One column leaves lanes empty, at little cost: the pass waits for the links.
void WrenStaggeredDslash::apply(Field& chi, const Field& psi, PlusMinus isign, int cb) const
{
  const double sign = isign == MINUS ? -1 : 1;
  LaneStaggeredFermion result(rb[cb], 1);
  const auto keep = [&](int site, int g, const Site& Dpsi) WREN_INLINE_LAMBDA { result(site, g) = sign * Dpsi; };
  kernel().apply(LaneStaggeredFermion(rb[1 - cb], std::span(&psi, 1)), cb, keep, result);
  result.unpack(std::span(&chi, 1));
}

void AsqtadMdagM::create(Handle<AsqtadConnectStateBase> state, const Real& Mass)
{
  M.twoMass = 2 * toDouble(Mass);
  M.D.create(state);
}

void AsqtadMdagM::operator()(Field& chi, const Field& psi, PlusMinus) const
{
  Field hop;
  M.D.apply(hop, psi, PLUS, 1);
  M.D.apply(hop, hop, PLUS, 0);
  chi[rb[0]] = M.twoMass * M.twoMass * psi - hop;
}

void AsqtadMdagM::EvenColumns::putOddSites(LaneResult<Field>& chi, const LaneField<Field>& psi) const
{
  const auto put = [&](int site, int g, const Site& Dpsi) WREN_INLINE_LAMBDA { chi.put(site, g, Dpsi); };
  D.kernel().apply(psi, 1, put, chi.field());
}

void AsqtadMdagM::EvenColumns::applyToLanes(LaneResult<Field>& chi, const LaneField<Field>& psi, PlusMinus isign) const
{
  const double diagonal = twoMass;
  if (isign == PLUS) {
    psi.forEach([&](int site, int g) { chi.put(site, g, diagonal * psi(site, g)); });
    return putOddSites(chi, psi);
  }
  const auto put = [&, diagonal](int site, int g, const Site& Dpsi)
                       WREN_INLINE_LAMBDA { chi.put(site, g, diagonal * psi(site, g) - Dpsi); };
  D.kernel().apply(psi, 0, put, psi, chi.field());
}

void AsqtadMdagM::EvenColumns::applyToDirection(LaneResult<Field>& Mp, const LaneDirection<Field>& direction) const
{
  const LaneField<Field>& p = direction.p;
  p.forEach([&, diagonal = twoMass](int site, int g) WREN_INLINE_LAMBDA {
    direction.advance(site, g);
    Mp.put(site, g, diagonal * p(site, g));
  });
  putOddSites(Mp, p);
}
} // namespace Kestrel
