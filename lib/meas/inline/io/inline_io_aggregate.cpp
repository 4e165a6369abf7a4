/*
 * Registers the measurements on named objects by passing the registerAll of each one's namespace
 * to registerOnce. Those functions in turn list the function map that a measurement works with,
 * where it has one, and then the measurement itself.
 */
#include "meas/inline/io/inline_io_aggregate.h"

#include "meas/inline/io/inline_named_obj.h"
#include "registration.h"

namespace Kestrel::InlineIOAggregateEnv {
bool registerAll()
{
  // The flag outlives the call, so registerOnce can tell a repeated call from the first one.
  static bool registered = false;
  return registerOnce(registered, {
                                      InlineIbisReadNamedObjEnv::registerAll,
                                      InlineIbisWriteNamedObjEnv::registerAll,
                                      InlineIbisWriteEraseNamedObjEnv::registerAll,
                                      InlineEraseNamedObjEnv::registerAll,
                                      InlineListNamedObjEnv::registerAll,
                                      InlineGaussianInitNamedObjEnv::registerAll,
                                      InlineSmewReadNamedObjEnv::registerAll,
                                      InlineSmewWriteNamedObjEnv::registerAll,
                                      InlineNERSCReadNamedObjEnv::registerAll,
                                      InlineNERSCWriteNamedObjEnv::registerAll,
                                      InlineXMLWriteNamedObjEnv::registerAll,
                                  });
}
} // namespace Kestrel::InlineIOAggregateEnv
