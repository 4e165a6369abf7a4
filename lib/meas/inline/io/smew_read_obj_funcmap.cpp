/*
 * Reads a propagator or a gauge field with the Smew reader for its type and stores it, with the
 * file's header as the record XML and an empty SMEW element as the file XML.
 */
#include "meas/inline/io/smew_read_obj_funcmap.h"

#include "io/readsmew.h"
#include "io/readsmewqprop_w.h"
#include "meas/inline/io/object_transfer.h"
#include "util/gauge/unit_check.h"

namespace Kestrel::SmewReadObjCallMapEnv {
namespace {
template <class T, void readFile(XMLReader&, T&, const std::string&)>
void SmewReadField(const std::string& id, const std::string& file)
{
  T field;
  XMLReader header;
  readFile(header, field, file);
  // Only a gauge field is checked here, before it goes into the store.
  if constexpr (std::is_same_v<T, GaugeField>) requireFiniteFile(field, file);
  storeWithDocuments(id, std::move(field), EmptyDocument("SMEW"), header);
}
} // namespace

bool registerAll()
{
  return registerTypes<SmewReadObjCallMap>({
      {"LatticePropagator", SmewReadField<LatticePropagator, readSmewQprop>},
      {"Multi1dLatticeColorMatrix", SmewReadField<GaugeField, readSmew>},
  });
}
} // namespace Kestrel::SmewReadObjCallMapEnv
