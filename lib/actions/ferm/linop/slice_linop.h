// Five-dimensional operators M = A + L D R, where D is the Wilson hopping term on every slice and A, L and R mix the
// slices of a site. A new kind of operator computes its SliceBlocks and derives from one of the classes
// UnprecSliceLinOp and EvenOddPrecSliceLinOp.
#pragma once

#include "eo_linearop.h"
#include "lwldslash_array_w.h"
#include "slice_lanes.h"

namespace Kestrel {
// Base class of the five-dimensional operators A + L D R, where D is the Wilson hopping term and A, L and R mix the
// slices of the fifth dimension. Gives them the fast conjugate gradient. The parameter Base is their interface.
template <class Base> class SliceLinOp : public Base, public LaneOperator<LatticeFermion>
{
public:
  using State = Handle<FermState<LatticeFermion>>;

  int size() const override { return D.size(); }
  const FermBC<LatticeFermion>& getFermBC() const override { return D.getFermBC(); }

  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  void applyToDirection(LaneResult<LatticeFermion>& Mp, const LaneDirection<LatticeFermion>& direction) const override;

protected:
  using LaneForm = SliceLanes (*)(const SliceBlocks&, PlusMinus);
  void setBlocks(State state, const SliceBlocks& M, const AnisoParam_t& aniso, LaneForm form);

  const SliceBlocks& blocks(PlusMinus isign) const; // of M or of its adjoint
  WrenWilsonDslashArray D;

private:
  SliceBlocks M, Mdag;
  std::optional<SliceLanes> onLanes, adjointOnLanes;
};

class UnprecSliceLinOp : public SliceLinOp<UnprecLinearOperatorArray<LatticeFermion>>
{
public:
  UnprecSliceLinOp(State state, const SliceBlocks& M, const AnisoParam_t& aniso = AnisoParam_t())
  {
    setUp(state, M, aniso);
  }
  using SliceLinOp::operator();
  using SliceLinOp::deriv;
  void operator()(Field& chi, const Field& psi, PlusMinus isign) const override;
  void deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override;

protected:
  UnprecSliceLinOp() = default; // to be set up before use
  void setUp(State state, const SliceBlocks& M, const AnisoParam_t& aniso = AnisoParam_t())
  {
    setBlocks(state, M, aniso, SliceLanes::whole);
  }
};

class EvenOddPrecSliceLinOp : public SliceLinOp<EvenOddPrecConstDetLinearOperatorArray<LatticeFermion>>
{
public:
  EvenOddPrecSliceLinOp(State state, const SliceBlocks& M, const AnisoParam_t& aniso = AnisoParam_t())
  {
    setUp(state, M, aniso);
  }

  // chi = A psi on checkerboard cb, where A is the part of the operator that acts on each site by itself.
  void applyDiag(Field& chi, const Field& psi, PlusMinus isign, int cb) const;
  // chi = A^-1 psi on checkerboard cb, where A is the part of the operator that acts on each site by itself.
  void applyDiagInv(Field& chi, const Field& psi, PlusMinus isign, int cb) const;
  // chi = the part of the operator that hops to checkerboard cb from the other one, applied to psi.
  void applyOffDiag(Field& chi, const Field& psi, PlusMinus isign, int cb) const;
  virtual void applyDerivOffDiag(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign, int cb) const;

  void evenEvenLinOp(Field& chi, const Field& psi, PlusMinus isign) const override { applyDiag(chi, psi, isign, 0); }
  void oddOddLinOp(Field& chi, const Field& psi, PlusMinus isign) const override { applyDiag(chi, psi, isign, 1); }
  void evenOddLinOp(Field& chi, const Field& psi, PlusMinus isign) const override { applyOffDiag(chi, psi, isign, 0); }
  void oddEvenLinOp(Field& chi, const Field& psi, PlusMinus isign) const override { applyOffDiag(chi, psi, isign, 1); }
  void evenEvenInvLinOp(Field& chi, const Field& psi, PlusMinus isign) const override
  {
    applyDiagInv(chi, psi, isign, 0);
  }

  void derivEvenEvenLinOp(GaugeField& ds_u, const Field&, const Field&, PlusMinus) const override;
  void derivOddOddLinOp(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override
  {
    derivEvenEvenLinOp(ds_u, chi, psi, isign);
  }
  void derivEvenOddLinOp(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override
  {
    applyDerivOffDiag(ds_u, chi, psi, isign, 0);
  }
  void derivOddEvenLinOp(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override
  {
    applyDerivOffDiag(ds_u, chi, psi, isign, 1);
  }

protected:
  EvenOddPrecSliceLinOp() = default; // to be set up before use
  void setUp(State state, const SliceBlocks& M, const AnisoParam_t& aniso = AnisoParam_t());

  // Returns the flops of an operation on one checkerboard of this node: perSlice for each five-dimensional site, and
  // `more` for each four-dimensional one.
  std::uint64_t flops(int perSlice, int more = 0) const
  {
    return std::uint64_t(perSlice * size() + more) * (Layout::sitesOnNode() / 2);
  }

private:
  SliceMatrix invA, invAdag;
};
} // namespace Kestrel
