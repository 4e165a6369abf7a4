/*
 * Applies M = A + L D R, its even-odd parts and their forces slice by slice, and hands the
 * conjugate gradient the same operator in lane form. setBlocks has to run before any application:
 * it sets up D and stores the blocks of M and of its adjoint, with a lane form of each. Later
 * calls with an isign choose between the two sets, so the code that applies them is the same for
 * both signs.
 */
#include "slice_linop.h"

namespace Kestrel {
namespace {
template <class T> const T& bySign(PlusMinus isign, const T& plus, const T& minus)
{
  if (isign != PLUS && isign != MINUS) Wren_error_exit("unknown case");
  return isign == PLUS ? plus : minus;
}
} // namespace

template <class Base>
void SliceLinOp<Base>::setBlocks(State state, const SliceBlocks& M, const AnisoParam_t& aniso, LaneForm form)
{
  D.create(state, M.A.size(), aniso);
  this->M = M;
  // The adjoint is A^dag + R^dag D^dag L^dag, so L and R change places in Mdag. Its lane form is
  // built with MINUS to make the hops D^dag as well.
  Mdag = adjoint(M);
  onLanes = form(M, PLUS);
  adjointOnLanes = form(Mdag, MINUS);
}

template <class Base>
void SliceLinOp<Base>::applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const
{
  bySign(isign, onLanes, adjointOnLanes)->apply(chi, D.slice().kernel(), psi);
}

template <class Base>
void SliceLinOp<Base>::applyToDirection(LaneResult<LatticeFermion>& Mp,
                                        const LaneDirection<LatticeFermion>& direction) const
{
  onLanes->apply(Mp, D.slice().kernel(), direction);
}

template <class Base> const SliceBlocks& SliceLinOp<Base>::blocks(PlusMinus isign) const
{
  return bySign(isign, M, Mdag);
}

template class SliceLinOp<UnprecLinearOperatorArray<LatticeFermion>>;
template class SliceLinOp<EvenOddPrecConstDetLinearOperatorArray<LatticeFermion>>;

void UnprecSliceLinOp::operator()(Field& chi, const Field& psi, PlusMinus isign) const
{
  const auto& [A, L, R] = blocks(isign);
  Field hop;
  // chi holds R psi as an intermediate result, but psi is read again for the A term, so chi must
  // not be psi.
  R.apply(chi, psi, all);
  D(hop, chi, isign);
  L.apply(chi, hop, all);
  A.addTo(chi, psi, all);
  getFermBC().modifyF(chi);
}

// d(chi^dag L D R psi) = (L^dag chi)^dag dD (R psi)
void UnprecSliceLinOp::deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const
{
  Field left, right;
  adjoint(blocks(isign).L).apply(left, chi, all);
  blocks(isign).R.apply(right, psi, all);
  D.deriv(ds_u, left, right, isign);
}

void EvenOddPrecSliceLinOp::setUp(State state, const SliceBlocks& M, const AnisoParam_t& aniso)
{
  setBlocks(state, M, aniso, SliceLanes::schurComplement);
  invA = inverse(M.A);
  invAdag = adjoint(invA);
}

void EvenOddPrecSliceLinOp::applyDiag(Field& chi, const Field& psi, PlusMinus isign, int cb) const
{
  blocks(isign).A.apply(chi, psi, rb[cb]);
}

void EvenOddPrecSliceLinOp::applyOffDiag(Field& chi, const Field& psi, PlusMinus isign, int cb) const
{
  Field tmp;
  blocks(isign).R.apply(tmp, psi, rb[1 - cb]);
  // One field can be source and result here: the hop reads checkerboard 1 - cb, where R has just
  // written, and fills cb.
  D.apply(tmp, tmp, isign, cb);
  blocks(isign).L.apply(chi, tmp, rb[cb]);
}

void EvenOddPrecSliceLinOp::applyDerivOffDiag(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign,
                                              int cb) const
{
  Field left, right;
  adjoint(blocks(isign).L).apply(left, chi, rb[cb]);
  blocks(isign).R.apply(right, psi, rb[1 - cb]);
  D.deriv(ds_u, left, right, isign, cb);
}

void EvenOddPrecSliceLinOp::applyDiagInv(Field& chi, const Field& psi, PlusMinus isign, int cb) const
{
  bySign(isign, invA, invAdag).apply(chi, psi, rb[cb]);
}

void EvenOddPrecSliceLinOp::derivEvenEvenLinOp(GaugeField& ds_u, const Field&, const Field&, PlusMinus) const
{
  // A contains no links, so the terms within a site give no force. The result still gets its Nd
  // directions.
  ds_u.resize(Nd);
  ds_u = zero;
}
} // namespace Kestrel
