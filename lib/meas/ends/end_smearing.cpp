/*
 * Hands the three registration functions to registerOnce, with a flag that lives across calls.
 */
#include "meas/ends/end_smearing.h"

namespace Kestrel {
bool registerQuarkSteps()
{
  static bool registered = false;
  return registerOnce(registered,
                      {LinkSmearingEnv::registerAll, QuarkSmearingEnv::registerAll, QuarkDisplacementEnv::registerAll});
}
} // namespace Kestrel
