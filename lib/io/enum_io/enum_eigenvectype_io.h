// The format of a file of eigenvectors.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum EigenVecType { EVEC_TYPE_PLOVER = 2, EVEC_TYPE_SMEW = 3 };

namespace EigenVecTypeEnv {
extern const std::string typeIDString;
extern const bool registered;
bool registerAll();
} // namespace EigenVecTypeEnv

void read(XMLReader& xml, const std::string& path, EigenVecType& value);
void write(XMLWriter& xml, const std::string& path, const EigenVecType& value);
} // namespace Kestrel
