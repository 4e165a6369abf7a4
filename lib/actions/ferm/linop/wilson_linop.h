// The Wilson fermion matrix M = 1 + 3 ff + m - D / 2, where D is the hopping term and ff the factor of its hops across
// the anisotropic direction, 1 on an isotropic lattice.
#pragma once

#include "wilson_like_linop.h"

namespace Kestrel {
class UnprecWilsonLinOp : public WilsonLikeLinOp<UnprecLinearOperator<LatticeFermion>>
{
public:
  using UnprecLinearOperator<LatticeFermion>::operator();
  using UnprecLinearOperator<LatticeFermion>::deriv;
  UnprecWilsonLinOp() = default; // to be created before use
  UnprecWilsonLinOp(Handle<FermState<LatticeFermion>> state, const Real& mass,
                    const AnisoParam_t& aniso = AnisoParam_t())
  {
    create(state, mass, aniso);
  }
  void create(Handle<FermState<LatticeFermion>> state, const Real& mass, const AnisoParam_t& aniso = AnisoParam_t());

  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override { return (D.nFlops() + 48) * Layout::sitesOnNode(); }
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;

private:
  double fact = 0; // the diagonal
};

// Even-odd form of the Wilson fermion matrix, applied as its Schur complement on the odd sites.
class EvenOddPrecWilsonLinOp : public EvenOddPrecConstDetWilsonLikeLinOp
{
public:
  using EvenOddPrecConstDetLinearOperator<LatticeFermion>::operator();
  EvenOddPrecWilsonLinOp() = default; // to be created before use
  EvenOddPrecWilsonLinOp(Handle<FermState<LatticeFermion>> state, const Real& mass,
                         const AnisoParam_t& aniso = AnisoParam_t())
  {
    create(state, mass, aniso);
  }
  void create(Handle<FermState<LatticeFermion>> state, const Real& mass, const AnisoParam_t& aniso = AnisoParam_t());

  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override { return (2 * D.nFlops() + 72) * (Layout::sitesOnNode() / 2); }

  void evenEvenLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void evenEvenInvLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void oddOddLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;

private:
  double fact = 0;
};
} // namespace Kestrel
