// The displacement "NABLA-DERIV" of staggered propagators.
#pragma once

#include "meas/smear/deriv_quark_displacement_w.h"

namespace Kestrel::StaggeredDerivQuarkDisplacementEnv {
using DerivQuarkDisplacementEnv::ParamsDir;
bool registerAll();
} // namespace Kestrel::StaggeredDerivQuarkDisplacementEnv
