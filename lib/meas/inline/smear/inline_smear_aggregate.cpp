/*
 * Gathers the smearing measurements behind one registration call; another measurement joins them
 * by adding its registerAll to the list.
 */
#include "meas/inline/smear/inline_smear_aggregate.h"

#include "meas/inline/smear/inline_link_smear.h"
#include "registration.h"

namespace Kestrel::InlineSmearAggregateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      InlineLinkSmearEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineSmearAggregateEnv
