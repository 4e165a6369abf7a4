// The parity-breaking Wilson matrix M = 4 + m + i H gamma5 - D / 2, where D is the isotropic hopping term.
#pragma once

#include "wilson_like_linop.h"

namespace Kestrel {
// The term a + i b gamma5 of the parity-breaking Wilson matrix, which acts on each site by itself.
struct TwistedMass
{
  double a = 0, b = 0;

  TwistedMass withSign(PlusMinus isign) const { return {a, isign == PLUS ? b : -b}; }
  TwistedMass inverse() const { return {a / (a * a + b * b), -b / (a * a + b * b)}; }

  void apply(LatticeFermion& chi, const LatticeFermion& psi, const Subset& s) const; // chi may be psi
  WREN_INLINE LaneSpinor operator()(int /* site */, const LaneSpinor& x, const LaneSpinor& y) const
  {
    return LaneSpinor::of([&](int k) WREN_INLINE_LAMBDA { return component(k, x[k]) + y[k]; });
  }

private:
  template <int n> WREN_INLINE ComplexPack<n> component(int k, const ComplexPack<n>& x) const
  {
    return addTimesPowerOfI(a * x, 1 + gammaMatrices[15].power[k / Nc], b * x);
  }
};

class UnprecParWilsonLinOp : public WilsonLikeLinOp<UnprecLinearOperator<LatticeFermion>>
{
public:
  using UnprecLinearOperator<LatticeFermion>::operator();
  using UnprecLinearOperator<LatticeFermion>::deriv;
  UnprecParWilsonLinOp() = default; // to be created before use
  UnprecParWilsonLinOp(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& H)
  {
    create(state, Mass, H);
  }
  void create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& H);

  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    derivHopping(ds_u, chi, psi, isign);
  }

private:
  TwistedMass A;
};

// Even-odd form of the parity-breaking Wilson matrix.
class EvenOddPrecParWilsonLinOp : public EvenOddPrecConstDetWilsonLikeLinOp
{
public:
  EvenOddPrecParWilsonLinOp() = default; // to be created before use
  EvenOddPrecParWilsonLinOp(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& H)
  {
    create(state, Mass, H);
  }
  void create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& H);

  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override { return (2 * D.nFlops() + 192) * (Layout::sitesOnNode() / 2); }

  void evenEvenLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    A.withSign(isign).apply(chi, psi, rb[0]);
  }
  void evenEvenInvLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    A.withSign(isign).inverse().apply(chi, psi, rb[0]);
  }
  void oddOddLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    A.withSign(isign).apply(chi, psi, rb[1]);
  }

private:
  TwistedMass A;
};
} // namespace Kestrel
