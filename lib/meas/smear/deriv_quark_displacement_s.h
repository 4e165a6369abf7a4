// The displacement "NABLA-DERIV" of staggered propagators.
#pragma once

#include "meas/smear/deriv_quark_displacement_w.h"
#include "meas/smear/displace.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel::StaggeredDerivQuarkDisplacementEnv {
using DerivQuarkDisplacementEnv::Params;
using DerivQuarkDisplacementEnv::ParamsDir;
bool registerAll();

// Replaces a staggered propagator F by its covariant derivative nabla_mu F, with mu = deriv_dir.
template <class T> class RightNablaDisplace : public QuarkDisplacement<T>
{
public:
  using Record = ParamsDir;
  explicit RightNablaDisplace(const ParamsDir& param) : param(param) {}

  void operator()(T& F, const GaugeField& u, PlusMinus isign) const override
  {
    const int length = DerivQuarkDisplacementEnv::plusMinus(isign) * param.deriv_length, mu = param.deriv_dir;
    if (mu < 0 || mu >= Nd) abortRun("displacement: invalid direction: dir=" + std::to_string(mu));
    F = rightNabla(F, u, mu, length);
  }

private:
  const ParamsDir param;
};
} // namespace Kestrel::StaggeredDerivQuarkDisplacementEnv
