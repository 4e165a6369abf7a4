/*
 * Gathers the registration of the quark source constructions in one call. Each entry of the list
 * puts one kind of source into the factory under its own name, from which the "SourceType" of an
 * XML group can then choose it.
 */
#include "meas/sources/source_const_aggregate.h"

#include "meas/sources/dilutezN_source_const.h"
#include "meas/sources/mom_source_const.h"
#include "meas/sources/partwall_source_const.h"
#include "meas/sources/pt_source_const.h"
#include "meas/sources/rndz2wall_source_const.h"
#include "meas/sources/sh_source_const.h"
#include "meas/sources/wall_source_const.h"
#include "registration.h"

namespace Kestrel::QuarkSourceConstructionEnv {
bool registerAll()
{
  // Static, so that the flag outlives the call and registerOnce can tell a repeated call from the
  // first.
  static bool registered = false;
  // A new kind of source needs its header above and an entry here.
  return registerOnce(registered, {
                                      PointQuarkSourceConstEnv::registerAll,
                                      ShellQuarkSourceConstEnv::registerAll,
                                      RandZ2WallQuarkSourceConstEnv::registerAll,
                                      WallQuarkSourceConstEnv::registerAll,
                                      MomWallQuarkSourceConstEnv::registerAll,
                                      PartialWallQuarkSourceConstEnv::registerAll,
                                      DiluteZNQuarkSourceConstEnv::registerAll,
                                  });
}
} // namespace Kestrel::QuarkSourceConstructionEnv
