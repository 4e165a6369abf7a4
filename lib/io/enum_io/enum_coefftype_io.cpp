/*
 * Gives each approximation to the sign function its name in XML, for reading and writing.
 */
#include "io/enum_io/enum_coefftype_io.h"

#include "io/enum_io/enum_type_map.h"

namespace Kestrel {
namespace CoeffTypeEnv {
const std::string typeIDString = "CoeffType";

bool registerAll()
{
  return registerPairs<CoeffType>(
      {{"ZOLOTAREV", COEFF_TYPE_ZOLOTAREV}, {"TANH", COEFF_TYPE_TANH}, {"TANH_UNSCALED", COEFF_TYPE_TANH_UNSCALED}});
}
// Initialising this constant is what runs registerAll() at start-up. The header's extern
// declaration makes it visible to other files, which const alone would not.
const bool registered = registerAll();
} // namespace CoeffTypeEnv

void read(XMLReader& xml, const std::string& path, CoeffType& value)
{
  readEnum(xml, path, value, CoeffTypeEnv::typeIDString);
}
void write(XMLWriter& xml, const std::string& path, const CoeffType& value)
{
  writeEnum(xml, path, value, CoeffTypeEnv::typeIDString);
}
} // namespace Kestrel
