// The Hamber-Wu fermion matrix, with the isotropic Wilson hopping term D and hops of two links:
//   M psi(x) = (4 + m) psi(x) - 2 / (3 u0) D psi(x) + 1 / (12 u0^2) sum over mu of
//              (2 - gamma_mu) U_mu(x) U_mu(x + mu) psi(x + 2 mu) + (2 + gamma_mu) [the way back] psi(x - 2 mu)
#pragma once

#include "wilson_like_linop.h"

namespace Kestrel {
class UnprecHamberWuLinOp : public WilsonLikeLinOp<UnprecLinearOperator<LatticeFermion>>
{
public:
  using UnprecLinearOperator<LatticeFermion>::operator();
  using UnprecLinearOperator<LatticeFermion>::deriv;
  UnprecHamberWuLinOp(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& u0)
  {
    create(state, Mass, u0);
  }
  void create(Handle<FermState<LatticeFermion>> state, const Real& Mass, const Real& u0);

  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override { return (D.nFlops() + 4608) * Layout::sitesOnNode(); }
  void deriv(GaugeField&, const LatticeFermion&, const LatticeFermion&, PlusMinus) const override
  {
    Wren_error_exit("Hamber-Wu deriv not correct yet");
  }

private:
  double diagCoeff = 0, hopCoeff = 0;
  GaugeField twoHopLinks;           // with their coefficient, 1 / (12 u0^2)
  std::array<Map, 2 * Nd> twoSites; // forward and backward along every axis
  Stencil twoHops;
};
} // namespace Kestrel
