// The Wilson hopping term as a linear operator.
#pragma once

#include "io/aniso_io.h"
#include "linearop.h"
#include "state.h"
#include "wilson_hop.h"

namespace Kestrel {
// The factor of all hops but those along the anisotropic direction: nu / xi_0, or 1 on an isotropic lattice.
inline double anisoFactor(const AnisoParam_t& aniso) { return aniso.anisoP ? toDouble(aniso.nu / aniso.xi_0) : 1; }

// Base of the Wilson hopping term as a linear operator. It computes the force; a derived class applies the term.
class WilsonDslashBase : public DslashLinearOperator<LatticeFermion>
{
public:
  const OrderedSubset& subset() const override { return all; }
  std::uint64_t nFlops() const override { return 1320; } // a target site
  virtual const AnisoParam_t& getAnisoParam() const = 0;

  using DslashLinearOperator<LatticeFermion>::deriv;
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign) const override;
  void deriv(GaugeField& ds_u, const LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign,
             int cb) const override;
};

class WrenWilsonDslash : public WilsonDslashBase
{
public:
  WrenWilsonDslash() = default; // to be created before use
  explicit WrenWilsonDslash(Handle<FermState<LatticeFermion>> state, const AnisoParam_t& aniso = AnisoParam_t(),
                            int lanes = columnsTogether)
  {
    create(state, aniso, lanes);
  }
  // Copies the state's links, times the anisotropy factors. lanes is the expected number of fermions a call, for which
  // the kernel is tuned; any number works.
  void create(Handle<FermState<LatticeFermion>> state, const AnisoParam_t& aniso = AnisoParam_t(),
              int lanes = columnsTogether);

  // chi = D psi on checkerboard cb, with the hopping term D; chi may be psi, which is read on the other checkerboard.
  void apply(LatticeFermion& chi, const LatticeFermion& psi, PlusMinus isign, int cb) const override;
  // chi = a phi + b D psi on checkerboard cb, with the hopping term D, in one pass over memory.
  void apply(LatticeFermion& chi, double a, const LatticeFermion& phi, double b, const LatticeFermion& psi,
             PlusMinus isign, int cb) const
  {
    hop.apply(chi, a, phi, b, psi, isign, cb);
  }
  const WilsonHop& kernel() const { return hop; } // for several fermions at once

  const FermBC<LatticeFermion>& getFermBC() const override { return *fbc; }
  const AnisoParam_t& getAnisoParam() const override { return aniso; }

private:
  AnisoParam_t aniso;
  Handle<FermBC<LatticeFermion>> fbc;
  WilsonHop hop;
};
} // namespace Kestrel
