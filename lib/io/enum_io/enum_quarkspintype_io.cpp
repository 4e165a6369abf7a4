/*
 * Ties the three source-spin values to their XML keywords, so that reading UPPER yields 1 and
 * writing 1 yields UPPER.
 */
#include "io/enum_io/enum_quarkspintype_io.h"

#include "io/enum_io/enum_type_map.h"

namespace Kestrel {
namespace QuarkSpinTypeEnv {
const std::string typeIDString = "QuarkSpinType";

bool registerAll()
{
  return registerPairs<QuarkSpinType>(
      {{"FULL", QUARK_SPIN_TYPE_FULL}, {"UPPER", QUARK_SPIN_TYPE_UPPER}, {"LOWER", QUARK_SPIN_TYPE_LOWER}});
}
// Initializing this fills the map; calling registerAll again would find FULL taken and end the
// run.
const bool registered = registerAll();
} // namespace QuarkSpinTypeEnv

void read(XMLReader& xml, const std::string& path, QuarkSpinType& value)
{
  readEnum(xml, path, value, QuarkSpinTypeEnv::typeIDString);
}
void write(XMLWriter& xml, const std::string& path, const QuarkSpinType& value)
{
  writeEnum(xml, path, value, QuarkSpinTypeEnv::typeIDString);
}
} // namespace Kestrel
