/*
 * Gathers the registration functions of the measurement families into one call, so that a program
 * can make them all available by calling registerAll. A new family needs its header above and its
 * function in the list.
 */
#include "meas/inline/inline_aggregate.h"

#include "meas/inline/eig/inline_eig_aggregate.h"
#include "meas/inline/gfix/inline_gfix_aggregate.h"
#include "meas/inline/glue/inline_glue_aggregate.h"
#include "meas/inline/hadron/inline_hadron_aggregate.h"
#include "meas/inline/hadron_s/inline_hadron_aggregate_s.h"
#include "meas/inline/io/inline_io_aggregate.h"
#include "meas/inline/schrfun/inline_schrfun_aggregate.h"
#include "meas/inline/smear/inline_smear_aggregate.h"
#include "registration.h"

namespace Kestrel::InlineAggregateEnv {
bool registerAll()
{
  // Static, so that the flag lasts from call to call; a plain local would be false again each
  // time, and registerOnce could not tell a repeated call from the first.
  static bool registered = false;
  return registerOnce(registered, {
                                      // one line a family of measurements
                                      InlineEigAggregateEnv::registerAll,
                                      InlineGFixAggregateEnv::registerAll,
                                      InlineGlueAggregateEnv::registerAll,
                                      InlineHadronAggregateEnv::registerAll,
                                      InlineSchrFunAggregateEnv::registerAll,
                                      InlineSmearAggregateEnv::registerAll,
                                      InlineIOAggregateEnv::registerAll,
                                      InlineStaggeredHadronAggregateEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineAggregateEnv
