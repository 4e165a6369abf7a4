#include "meas/smear/deriv_quark_displacement_s.h"

#include "meas/smear/create_kind.h"

namespace Kestrel::StaggeredDerivQuarkDisplacementEnv {
bool registerAll()
{
  using T = LatticeStaggeredPropagator;
  constexpr auto rightNablaDisplace = createKind<QuarkDisplacement<T>, RightNablaDisplace<T>, ParamsDir>;
  return registerKind<QuarkDisplacementFactory<T>, rightNablaDisplace>("NABLA-DERIV");
}
} // namespace Kestrel::StaggeredDerivQuarkDisplacementEnv
