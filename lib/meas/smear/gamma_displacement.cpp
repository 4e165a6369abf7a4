#include "meas/smear/gamma_displacement.h"

#include "meas/smear/quark_fields.h"

namespace Kestrel::GammaDisplacementEnv {
const std::string name = "GAMMA_INSERTION";
bool registerAll()
{
  return registerFor<LatticePropagator, LatticeFermion>([]<class T>() {
    return registerKind<QuarkDisplacementFactory<T>, createKind<QuarkDisplacement<T>, QuarkDisplace<T>, Params>>(name);
  });
}
} // namespace Kestrel::GammaDisplacementEnv
