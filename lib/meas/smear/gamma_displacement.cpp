/*
 * Registers the gamma insertion under one name in two factories, for propagators and for fermions.
 */
#include "meas/smear/gamma_displacement.h"

namespace Kestrel::GammaDisplacementEnv {
const std::string name = "GAMMA_INSERTION";
bool registerAll()
{
  const bool propagators = registerKind<QuarkDisplacementFactory<LatticePropagator>, createProp>(name);
  // `&` runs the second registration even if the first failed.
  return propagators & registerKind<QuarkDisplacementFactory<LatticeFermion>, createFerm>(name);
}
} // namespace Kestrel::GammaDisplacementEnv
