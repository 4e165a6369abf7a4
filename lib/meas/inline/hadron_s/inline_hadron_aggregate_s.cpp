/*
 * Joins the registration of the staggered spectrum, source, propagator, sink smearing and fermion
 * state measurements in one call.
 */
#include "meas/inline/hadron_s/inline_hadron_aggregate_s.h"

#include "meas/inline/hadron_s/inline_quarks_s.h"
#include "meas/inline/hadron_s/inline_spectrum_s.h"
#include "registration.h"

namespace Kestrel::InlineStaggeredHadronAggregateEnv {
bool registerAll()
{
  // Static, so that each call hands registerOnce the same flag and it can tell a repeated call
  // from the first.
  static bool registered = false;
  return registerOnce(registered, {
                                      InlineStaggeredSpectrumEnv::registerAll,
                                      InlineStaggeredMakeSourceEnv::registerAll,
                                      InlineStaggeredPropagatorEnv::registerAll,
                                      InlineStaggeredSinkSmearEnv::registerAll,
                                      InlineStaggeredFermStateEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineStaggeredHadronAggregateEnv
