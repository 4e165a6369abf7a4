/*
 * Registers the Wilson-type fermion actions and then the PCAC measurement, which makes its action
 * from their factory. The static flag lets registerOnce recognise a repeated call.
 */
#include "meas/inline/schrfun/inline_schrfun_aggregate.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "meas/inline/schrfun/inline_sfpcac_w.h"
#include "registration.h"

namespace Kestrel::InlineSchrFunAggregateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      WilsonTypeFermActsEnv::registerAll,
                                      InlineSFpcacEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineSchrFunAggregateEnv
