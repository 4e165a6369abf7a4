// The clover fermion matrix M = A - D / 2, where A is the clover term and D the Wilson hopping term.
#pragma once

#include "clover_term.h"
#include "wilson_like_linop.h"

namespace Kestrel {
class UnprecCloverLinOp : public WilsonLikeLinOp<UnprecLinearOperator<LatticeFermion>>
{
public:
  using UnprecLinearOperator<LatticeFermion>::operator();
  using UnprecLinearOperator<LatticeFermion>::deriv;
  UnprecCloverLinOp(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param) { create(state, param); }
  void create(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param);

  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override { return (D.nFlops() + clov.nFlops() + 48) * Layout::sitesOnNode(); }
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;

private:
  WrenCloverTerm clov;
};

// Even-odd form of the clover matrix. The clover term has to be positive on the even sites.
class EvenOddPrecCloverLinOp : public EvenOddPrecWilsonLikeLinOp<EvenOddPrecLogDetLinearOperator<LatticeFermion>>
{
public:
  EvenOddPrecCloverLinOp(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param)
  {
    create(state, param);
  }
  void create(Handle<FermState<LatticeFermion>> state, const CloverFermActParams& param)
  {
    create(state, state, param);
  }

  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override
  {
    return (2 * (D.nFlops() + clov.nFlops()) + 48) * (Layout::sitesOnNode() / 2);
  }

  void evenEvenLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    clov.apply(chi, psi, isign, 0);
  }
  void evenEvenInvLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    invclov.apply(chi, psi, isign, 0);
  }
  void oddOddLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    clov.apply(chi, psi, isign, 1);
  }
  Real logDetEvenEvenLinOp() const override { return invclov.cholesDet(0); }

  void derivEvenEvenLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                          PlusMinus isign) const override;
  void derivOddOddLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                        PlusMinus isign) const override;
  void derivEvenOddLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                         PlusMinus isign) const override;
  void derivOddEvenLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                         PlusMinus isign) const override;
  void derivLogDetEvenEvenLinOp(GaugeField& ds_u, PlusMinus isign) const override;

protected:
  // Makes an empty operator, for a derived class whose clover and hopping terms use different links. That class calls
  // create() with both, and converts forces to its own links in fromCloverLinks and fromHoppingLinks.
  EvenOddPrecCloverLinOp() = default;
  void create(Handle<FermState<LatticeFermion>> cloverLinks, Handle<FermState<LatticeFermion>> hoppingLinks,
              const CloverFermActParams& param);
  virtual void fromCloverLinks(GaugeField&) const {}
  virtual void fromHoppingLinks(GaugeField&) const {}

private:
  WrenCloverTerm clov;
  WrenCloverTerm invclov; // A^-1 on the even sites, A on the odd ones
};
} // namespace Kestrel
