/*
 * Registers the eigenvalue measurements along with the Wilson-type fermion actions. The list names
 * the actions itself because the registration of the eigenvalue bounds lists only its measurement,
 * although it creates its action through a factory.
 */
#include "meas/inline/eig/inline_eig_aggregate.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "meas/inline/eig/inline_eigbnds.h"
#include "meas/inline/eig/inline_ritz_H_w.h"
#include "registration.h"

namespace Kestrel::InlineEigAggregateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      WilsonTypeFermActsEnv::registerAll,
                                      InlineEigBndsMdagMEnv::registerAll,
                                      InlineRitzEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineEigAggregateEnv
