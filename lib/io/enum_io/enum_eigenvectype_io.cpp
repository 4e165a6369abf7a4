/*
 * Translates between the format names of eigenvector files and EigenVecType.
 */
#include "io/enum_io/enum_eigenvectype_io.h"

#include "io/enum_io/enum_type_map.h"

namespace Kestrel {
namespace EigenVecTypeEnv {
const std::string typeIDString = "EigenVecType";

// Both names can be read from an input, but writeEigen() ends the run for any format other than
// PLOVER.
bool registerAll() { return registerPairs<EigenVecType>({{"PLOVER", EVEC_TYPE_PLOVER}, {"SMEW", EVEC_TYPE_SMEW}}); }
const bool registered = registerAll();
} // namespace EigenVecTypeEnv

void read(XMLReader& xml, const std::string& path, EigenVecType& value)
{
  readEnum(xml, path, value, EigenVecTypeEnv::typeIDString);
}
void write(XMLWriter& xml, const std::string& path, const EigenVecType& value)
{
  writeEnum(xml, path, value, EigenVecTypeEnv::typeIDString);
}
} // namespace Kestrel
