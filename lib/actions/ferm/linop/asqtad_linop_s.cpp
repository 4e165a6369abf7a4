/*
 * Applies the asqtad matrix to single fields and to columns of lanes, through the one hopping
 * kernel that the state holds. A single field is packed as one column, sent through the kernel and
 * unpacked. For columns, the diagonal part is written first and the kernel then adds both hops and
 * the norm in one pass.
 */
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
  // D is anti-Hermitian, so D^dag is -D and a sign is enough.
  const double sign = isign == MINUS ? -1 : 1;
  LaneStaggeredFermion result(rb[cb], 1);
  const auto keep = [&](int site, int g, const Site& Dpsi) WREN_INLINE_LAMBDA { result(site, g) = sign * Dpsi; };
  // The source is packed and the result kept apart until unpack(), so chi and psi may be the same
  // field, as in AsqtadMdagM.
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
  // The minus sign turns D D into D^dag D. For a mass of 0.1 the diagonal factor is 0.2 * 0.2 =
  // 0.04.
  chi[rb[0]] = M.twoMass * M.twoMass * psi - hop;
}

// chi = 4 m^2 psi + D_oe^dag D_oe psi, where prepare(site, g) may still write psi. Returns |M psi|^2.
std::vector<double> AsqtadMdagM::EvenColumns::apply(Columns& chi, const Columns& psi, const auto& prepare) const
{
  LaneReals norm(psi.lanes());
  // This loop must finish before the hops: prepare() may change psi, which they read at
  // neighbouring sites, and addNormal() adds to chi. The norm has no cross term, as 2 m psi is
  // even and D psi odd.
  psi.forEach([&, diagonal = twoMass * twoMass](int site, int g) WREN_INLINE_LAMBDA {
    prepare(site, g);
    norm[g] += diagonal * squares(psi(site, g));
    chi(site, g) = diagonal * psi(site, g);
  });
  D.kernel().addNormal(chi, psi, 1, norm);
  return norm.globalSums();
}

std::vector<double> AsqtadMdagM::EvenColumns::firstStep(Columns& MdagMpsi, const Columns& psi) const
{
  return apply(MdagMpsi, psi, [](int, int) {});
}

std::vector<double> AsqtadMdagM::EvenColumns::firstStep(Columns& MdagMp, const LaneDirection<Field>& direction) const
{
  return apply(MdagMp, direction.p, [&](int site, int g) WREN_INLINE_LAMBDA { direction.advance(site, g); });
}

void AsqtadMdagM::EvenColumns::secondStep(LaneResult<Field>& chi, const Columns& MdagMpsi) const
{
  MdagMpsi.forEach([&](int site, int g) WREN_INLINE_LAMBDA { chi.put(site, g, MdagMpsi(site, g)); });
}
} // namespace Kestrel
