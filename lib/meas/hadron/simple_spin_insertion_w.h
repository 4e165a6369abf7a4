// A product of gamma matrices as spin insertion: "LEFT_GAMMA_INSERTION" and "RIGHT_GAMMA_INSERTION" for propagators,
// "GAMMA_INSERTION" for fermions.
#pragma once

#include "meas/smear/gamma_displacement.h"

namespace Kestrel::SimpleSpinInsertionEnv {
bool registerAll();

using Params = GammaDisplacementEnv::Params; // "gamma", from 0 to 15
} // namespace Kestrel::SimpleSpinInsertionEnv
