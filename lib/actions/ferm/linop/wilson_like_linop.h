// What the matrices A - D / 2 share, where D is the Wilson hopping term and A acts on each site by itself.
//
// A is passed around as a function A(site, x, y) that returns A x + y at a site. Data that the function reads there,
// such as the clover term, follow as further arguments, to be fetched into the cache ahead.
#pragma once

#include "eo_linearop.h"
#include "wilson_dslash.h"

namespace Kestrel {
template <class Base> class WilsonLikeLinOp : public Base, public LaneOperator<LatticeFermion>
{
public:
  const FermBC<LatticeFermion>& getFermBC() const override { return D.getFermBC(); }

protected:
  void createHopping(const Handle<FermState<LatticeFermion>>& state, const AnisoParam_t& aniso = AnisoParam_t())
  {
    D.create(state, aniso);
    mask = FermionMask(getFermBC());
  }

  // Adds b D psi to chi on checkerboard cb, with the hopping term D, and then imposes the boundary condition.
  void addHopping(LatticeFermion& chi, double b, const LatticeFermion& psi, PlusMinus isign, int cb) const
  {
    D.apply(chi, 1, chi, b, psi, isign, cb);
    getFermBC().modifyF(chi, rb[cb]);
  }

  // Puts A phi + b D psi into chi on checkerboard cb, for several fermions at once. D is the hopping term. The matrix A
  // acts within a site, and is given as a function A(site, x, y) that returns A x + y.
  void putSum(LaneResult<LatticeFermion>& chi, const auto& A, const LaneFermion& phi, double b, const LaneFermion& psi,
              PlusMinus isign, int cb, const auto&... blocks) const
  {
    const auto hook = [&, b](int site, int g, const LaneSpinor& Dpsi)
                          WREN_INLINE_LAMBDA { chi.put(site, g, mask(site, A(site, phi(site, g), b * Dpsi))); };
    D.kernel().onLanes(psi, isign, cb, hook, phi, chi.field(), blocks...); // blocks: what A reads, to prefetch it
  }

  // ds_u = the derivative of -chi^dag D psi / 2 by the links, with the hopping term D. If a checkerboard cb is given,
  // only chi on its sites counts.
  void derivHopping(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign,
                    auto... cb) const
  {
    D.deriv(ds_u, chi, psi, isign, cb...);
    for (LatticeColorMatrix& F : ds_u) F *= -0.5;
  }

  WrenWilsonDslash D;
  FermionMask mask;
};

// Even-odd form of a matrix A - D / 2 with the hopping term D, applied as A_oo - D_oe A_ee^-1 D_eo / 4 on the odd
// sites. A derived class's evenEvenInvLinOp has to work in place.
template <class Base> class EvenOddPrecWilsonLikeLinOp : public WilsonLikeLinOp<Base>
{
public:
  using Base::operator();
  void operator()(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    LatticeFermion X;
    this->D.apply(X, psi, isign, 0);
    this->evenEvenInvLinOp(X, X, isign);
    this->getFermBC().modifyF(X, rb[0]);
    this->oddOddLinOp(chi, psi, isign);
    this->addHopping(chi, -0.25, X, isign, 1);
  }

  void evenOddLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    this->D.apply(chi, psi, isign, 0);
    chi[rb[0]] *= -0.5;
  }
  void oddEvenLinOp(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override
  {
    this->D.apply(chi, psi, isign, 1);
    chi[rb[1]] *= -0.5;
  }
  void derivEvenOddLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                         PlusMinus isign) const override
  {
    this->derivHopping(ds_u, chi, psi, isign, 0);
  }
  void derivOddEvenLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                         PlusMinus isign) const override
  {
    this->derivHopping(ds_u, chi, psi, isign, 1);
  }

protected:
  // Returns A^-1 D psi on the even sites, with the hopping term D. inverseA(site, x, y) has to return A^-1 x + y. Data
  // that it reads can follow as `blocks`, to be prefetched.
  LaneFermion evenLanes(const auto& inverseA, const LaneFermion& psi, PlusMinus isign, const auto&... blocks) const
  {
    LaneFermion X(rb[0], psi.lanes());
    const auto hook = [&](int site, int g, const LaneSpinor& Dpsi)
                          WREN_INLINE_LAMBDA { X(site, g) = this->mask(site, inverseA(site, Dpsi, LaneSpinor{})); };
    this->D.kernel().onLanes(psi, isign, 0, hook, X, blocks...); // blocks: what inverseA reads, to prefetch it
    return X;
  }
};

// Even-odd form of a matrix A - D / 2 with the hopping term D, where A does not depend on the links and adds no force.
class EvenOddPrecConstDetWilsonLikeLinOp
    : public EvenOddPrecWilsonLikeLinOp<EvenOddPrecConstDetLinearOperator<LatticeFermion>>
{
public:
  void derivEvenEvenLinOp(GaugeField& ds_u, const LatticeFermion&, const LatticeFermion&, PlusMinus) const override
  {
    ds_u.resize(Nd);
    ds_u = zero;
  }
  void derivOddOddLinOp(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi,
                        PlusMinus isign) const override
  {
    derivEvenEvenLinOp(ds_u, chi, psi, isign);
  }
};
} // namespace Kestrel
