#include "meas/smear/deriv_quark_displacement_s.h"

#include "meas/smear/create_kind.h"
#include "meas/smear/displace.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel::StaggeredDerivQuarkDisplacementEnv {
namespace {
using T = LatticeStaggeredPropagator;

class RightNablaDisplace : public QuarkDisplacement<T>
{
public:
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
} // namespace

bool registerAll()
{
  constexpr auto rightNablaDisplace = createKind<QuarkDisplacement<T>, RightNablaDisplace, ParamsDir>;
  return registerKind<QuarkDisplacementFactory<T>, rightNablaDisplace>("NABLA-DERIV");
}
} // namespace Kestrel::StaggeredDerivQuarkDisplacementEnv
