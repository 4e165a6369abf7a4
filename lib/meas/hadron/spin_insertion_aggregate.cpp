/*
 * Hands the registration functions of the spin insertions to registerOnce, together with a static
 * flag that outlives the call and so carries over to the next one.
 */
#include "meas/hadron/spin_insertion_aggregate.h"

#include "meas/hadron/no_spin_insertion.h"
#include "meas/hadron/simple_spin_insertion_w.h"
#include "registration.h"

namespace Kestrel::SpinInsertionEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      NoSpinInsertionEnv::registerAll,
                                      SimpleSpinInsertionEnv::registerAll,
                                  });
}
} // namespace Kestrel::SpinInsertionEnv
