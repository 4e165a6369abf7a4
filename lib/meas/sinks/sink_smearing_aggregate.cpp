/*
 * Registers the point and shell sinks through one call. A new kind of sink has to be added to the
 * list to be included.
 */
#include "meas/sinks/sink_smearing_aggregate.h"

#include "meas/sinks/pt_sink_smearing.h"
#include "meas/sinks/sh_sink_smearing.h"
#include "registration.h"

namespace Kestrel::QuarkSinkSmearingEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      PointQuarkSinkSmearingEnv::registerAll,
                                      ShellQuarkSinkSmearingEnv::registerAll,
                                  });
}
} // namespace Kestrel::QuarkSinkSmearingEnv
