/*
 * Ties the names of configuration types in input files to the values of CfgType. The pairs are
 * registered under typeIDString while the program starts, and read() and write() pass the same
 * string to find them again.
 */
#include "io/enum_io/enum_cfgtype_io.h"

#include "io/enum_io/enum_type_map.h"

namespace Kestrel {
namespace CfgTypeEnv {
const std::string typeIDString = "CfgType";

bool registerAll()
{
  // A new type needs a pair here and an entry in the table of gauge_startup.cpp; without that
  // entry gaugeStartup() ends the run.
  return registerPairs<CfgType>({{"MILC", CFG_TYPE_MILC},
                                 {"NERSC", CFG_TYPE_NERSC},
                                 {"PLOVER", CFG_TYPE_PLOVER},
                                 {"SMEW", CFG_TYPE_SMEW},
                                 {"SMEWIBIS", CFG_TYPE_SMEWIBIS},
                                 {"KYU", CFG_TYPE_KYU},
                                 {"DISORDERED", CFG_TYPE_DISORDERED},
                                 {"UNIT", CFG_TYPE_UNIT},
                                 {"CPPACS", CFG_TYPE_CPPACS},
                                 {"WEAK_FIELD", CFG_TYPE_WEAK_FIELD},
                                 {"CLASSICAL_SF", CFG_TYPE_CLASSICAL_SF}});
}
const bool registered = registerAll();
} // namespace CfgTypeEnv

void read(XMLReader& xml, const std::string& path, CfgType& value)
{
  readEnum(xml, path, value, CfgTypeEnv::typeIDString);
}
void write(XMLWriter& xml, const std::string& path, const CfgType& value)
{
  writeEnum(xml, path, value, CfgTypeEnv::typeIDString);
}
} // namespace Kestrel
