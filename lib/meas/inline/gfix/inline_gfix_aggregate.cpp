/*
 * Registers the Coulomb gauge-fixing measurement through registerOnce(), with a static flag that
 * keeps its value between calls.
 */
#include "meas/inline/gfix/inline_gfix_aggregate.h"

#include "meas/inline/gfix/inline_coulgauge.h"
#include "registration.h"

namespace Kestrel::InlineGFixAggregateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {InlineCoulGaugeEnv::registerAll});
}
} // namespace Kestrel::InlineGFixAggregateEnv
