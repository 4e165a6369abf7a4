/*
 * Registers Gaussian quark smearing and judges whether its steps can blow up.
 */
#include "meas/smear/gaus_quark_smearing.h"

#include "meas/smear/quark_fields.h"

namespace Kestrel::GausQuarkSmearingEnv {
bool Params::amplifies() const
{
  const int directions = no_smear_dir >= 0 && no_smear_dir < Nd ? Nd - 1 : Nd;
  const double width = toDouble(wvf_param);
  // The roughest mode has Lap = -4 directions, so a step multiplies it by 1 - directions width^2 /
  // wvfIntPar, which is below -1 once directions width^2 exceeds 2 wvfIntPar. The negated <= also
  // catches a NaN width.
  return wvfIntPar > 0 && !(directions * width * width <= 2.0 * wvfIntPar);
}

const std::string name = "GAUGE_INV_GAUSSIAN";
bool registerAll() { return registerQuarkKind<QuarkSmearing, QuarkSmear, Params>(name); }
} // namespace Kestrel::GausQuarkSmearingEnv
