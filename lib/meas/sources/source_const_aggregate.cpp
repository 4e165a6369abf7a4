#include "meas/sources/source_const_aggregate.h"

#include "meas/sources/pt_source_const.h"
#include "registration.h"

namespace Kestrel::QuarkSourceConstructionEnv {
bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {
                                      PointQuarkSourceConstEnv::registerAll,
                                  });
}
} // namespace Kestrel::QuarkSourceConstructionEnv
