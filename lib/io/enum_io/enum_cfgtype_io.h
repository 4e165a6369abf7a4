// Where the start-up gauge field comes from: the format of a file, or a generated field.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum CfgType {
  CFG_TYPE_MILC = 0,
  CFG_TYPE_NERSC = 1,
  CFG_TYPE_PLOVER = 2,
  CFG_TYPE_SMEW = 3,
  CFG_TYPE_SMEWIBIS = 4,
  CFG_TYPE_KYU = 5,
  CFG_TYPE_DISORDERED = 6,
  CFG_TYPE_UNIT = 7,
  CFG_TYPE_CPPACS = 8,
  CFG_TYPE_WEAK_FIELD = 9,
  CFG_TYPE_CLASSICAL_SF = 10
};

namespace CfgTypeEnv {
extern const std::string typeIDString;
extern const bool registered;
bool registerAll();
} // namespace CfgTypeEnv

void read(XMLReader& xml, const std::string& path, CfgType& value);
void write(XMLWriter& xml, const std::string& path, const CfgType& value);
} // namespace Kestrel
