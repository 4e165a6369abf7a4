// The Wilson hopping term on every slice of a five-dimensional field.
#pragma once

#include "wilson_dslash.h"

namespace Kestrel {
// Applies a four-dimensional hopping term, slice(), to every slice of a five-dimensional field.
class WilsonDslashBaseArray : public DslashLinearOperatorArray<LatticeFermion>
{
public:
  const OrderedSubset& subset() const override { return all; }
  std::uint64_t nFlops() const override { return size() * slice().nFlops(); } // a target site
  const FermBC<LatticeFermion>& getFermBC() const override { return slice().getFermBC(); }
  const AnisoParam_t& getAnisoParam() const { return slice().getAnisoParam(); }
  virtual const WilsonDslashBase& slice() const = 0;

  void apply(Field& chi, const Field& psi, PlusMinus isign, int cb) const override;
  void apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const
  {
    slice().apply(chi, psi, isign, cb);
  }

  using DslashLinearOperatorArray<LatticeFermion>::deriv;
  // ds_u = the derivative of chi^dag D psi by the links, summed over the slices, with the hopping term D.
  void deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override;
  void deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign, int cb) const override;
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const
  {
    slice().deriv(ds_u, chi, psi, isign, cb);
  }
};

class WrenWilsonDslashArray : public WilsonDslashBaseArray
{
public:
  WrenWilsonDslashArray() = default; // to be created before use
  WrenWilsonDslashArray(Handle<FermState<LatticeFermion>> state, int N5, const AnisoParam_t& aniso = AnisoParam_t())
  {
    create(state, N5, aniso);
  }
  void create(Handle<FermState<LatticeFermion>> state, int N5, const AnisoParam_t& aniso = AnisoParam_t());

  int size() const override { return N5; }
  const WrenWilsonDslash& slice() const override { return D; }

private:
  int N5 = 0;
  WrenWilsonDslash D;
};
} // namespace Kestrel
