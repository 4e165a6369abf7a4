// The Klein-Gordon operator on fields of one spin: the mass less half the gauge-covariant Laplacian.
#pragma once

#include "io/aniso_io.h"
#include "linearop.h"
#include "state.h"

namespace Kestrel {
class KleinGordonLinOp : public UnprecLinearOperator<LatticeStaggeredFermion>
{
public:
  using UnprecOperator::deriv;
  using UnprecOperator::operator();
  KleinGordonLinOp(Handle<FermState<Field>> state, const Real& Mass, const AnisoParam_t& aniso = {})
  {
    create(state, Mass, aniso);
  }
  void create(Handle<FermState<Field>> state, const Real& Mass, const AnisoParam_t& aniso);

  void operator()(Field& chi, const Field& psi, PlusMinus) const override; // Hermitian
  void deriv(GaugeField& ds_u, const Field& chi, const Field& psi, PlusMinus isign) const override;
  std::uint64_t nFlops() const override { return 294ull * Layout::sitesOnNode(); }
  const FermBC<Field>& getFermBC() const override { return *fbc; }

private:
  Handle<FermState<Field>> state;
  Handle<FermBC<Field>> fbc;
  double diagonal;
  std::array<double, Nd> hopping; // by direction
};
} // namespace Kestrel
