/*
 * Passes a stored propagator or gauge field to the Smew writers, through the function that
 * registerAll enters for its type name. Both functions have one signature, because the map calls
 * them alike.
 */
#include "meas/inline/io/smew_write_obj_funcmap.h"

#include "io/writesmew.h"
#include "io/writesmewqprop_w.h"
#include "meas/inline/io/object_transfer.h"

namespace Kestrel::SmewWriteObjCallMapEnv {
namespace {
// Always whole, and with kappa 0: the store does not know it.
void SmewWriteLatProp(const std::string& id, const std::string& file, int, int, int)
{
  writeSmewQprop(TheNamedObjMap::Instance().getData<LatticePropagator>(id), file, 0.0);
}

void SmewWriteArrayLatColMat(const std::string& id, const std::string& file, int j_decay, int t_start, int t_end)
{
  // Only here do the direction and the range of slices take effect.
  writeSmewTrunc(SmewGauge_t(), TheNamedObjMap::Instance().getData<GaugeField>(id), j_decay, t_start, t_end, file);
}
} // namespace

bool registerAll()
{
  return registerTypes<SmewWriteObjCallMap>({
      {"LatticePropagator", SmewWriteLatProp},
      {"Multi1dLatticeColorMatrix", SmewWriteArrayLatColMat},
  });
}
} // namespace Kestrel::SmewWriteObjCallMapEnv
