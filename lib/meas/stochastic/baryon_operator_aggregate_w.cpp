/*
 * Registers the simple and the group baryon operators through a single call, with a static flag
 * that carries over from one call to the next.
 */
#include "meas/stochastic/baryon_operator_aggregate_w.h"

#include "meas/stochastic/group_baryon_operator_w.h"
#include "meas/stochastic/simple_baryon_operator_w.h"
#include "registration.h"

namespace Kestrel::BaryonOperatorEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      SimpleBaryonOperatorEnv::registerAll,
                                      GroupBaryonOperatorEnv::registerAll,
                                  });
}
} // namespace Kestrel::BaryonOperatorEnv
