// The approximation to the sign function in overlap operators.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum CoeffType { COEFF_TYPE_ZOLOTAREV = 0, COEFF_TYPE_TANH = 1, COEFF_TYPE_TANH_UNSCALED = 2 };

namespace CoeffTypeEnv {
extern const std::string typeIDString;
extern const bool registered;
bool registerAll();
} // namespace CoeffTypeEnv

void read(XMLReader& xml, const std::string& path, CoeffType& value);
void write(XMLWriter& xml, const std::string& path, const CoeffType& value);
} // namespace Kestrel
