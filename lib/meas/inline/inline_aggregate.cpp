#include "meas/inline/inline_aggregate.h"

#include "registration.h"

namespace Kestrel::InlineAggregateEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      // one line a family of measurements
                                  });
}
} // namespace Kestrel::InlineAggregateEnv
