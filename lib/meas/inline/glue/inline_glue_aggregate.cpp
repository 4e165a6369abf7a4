/*
 * Gathers the registration functions of the measurements on gauge fields into one list for
 * registerOnce(). Each entry keeps a static flag of its own, as this function does, so a
 * measurement can also be registered by itself before or after this call.
 */
#include "meas/inline/glue/inline_glue_aggregate.h"

#include "meas/inline/glue/inline_fuzwilp.h"
#include "meas/inline/glue/inline_gauge_state.h"
#include "meas/inline/glue/inline_plaquette.h"
#include "meas/inline/glue/inline_polylp.h"
#include "meas/inline/glue/inline_wilslp.h"
#include "registration.h"

namespace Kestrel::InlineGlueAggregateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      InlinePlaquetteEnv::registerAll,
                                      InlinePolyakovLoopEnv::registerAll,
                                      InlineWilsonLoopEnv::registerAll,
                                      InlineFuzzedWilsonLoopEnv::registerAll,
                                      InlineGaugeStateEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineGlueAggregateEnv
