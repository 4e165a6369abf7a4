/*
 * Gathers the registration of the point and shell smearings in one call, with a flag that lasts
 * between calls so that registerOnce can recognise a repeat.
 */
#include "meas/sources/source_smearing_aggregate.h"

#include "meas/sources/pt_source_smearing.h"
#include "meas/sources/sh_source_smearing.h"
#include "registration.h"

namespace Kestrel::QuarkSourceSmearingEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      PointQuarkSourceSmearingEnv::registerAll,
                                      ShellQuarkSourceSmearingEnv::registerAll,
                                  });
}
} // namespace Kestrel::QuarkSourceSmearingEnv
