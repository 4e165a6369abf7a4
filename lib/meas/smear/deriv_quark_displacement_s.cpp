/*
 * Registers the covariant derivative for staggered propagators, the one derivative here without
 * gamma matrices or a second derivative.
 */
#include "meas/smear/deriv_quark_displacement_s.h"

#include "meas/smear/register_displacement.h"

namespace Kestrel::StaggeredDerivQuarkDisplacementEnv {
bool registerAll() { return registerDisplacement<LatticeStaggeredPropagator, RightNablaDisplace>("NABLA-DERIV"); }
} // namespace Kestrel::StaggeredDerivQuarkDisplacementEnv
