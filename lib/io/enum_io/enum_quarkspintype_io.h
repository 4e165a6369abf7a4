// The source spins for which a propagator is solved: all four, 0 and 1, or 2 and 3.
#pragma once

#include "kestrel.h"

namespace Kestrel {
enum QuarkSpinType { QUARK_SPIN_TYPE_FULL = 0, QUARK_SPIN_TYPE_UPPER = 1, QUARK_SPIN_TYPE_LOWER = 2 };

namespace QuarkSpinTypeEnv {
extern const std::string typeIDString;
extern const bool registered;
bool registerAll();
} // namespace QuarkSpinTypeEnv

void read(XMLReader& xml, const std::string& path, QuarkSpinType& value);
void write(XMLWriter& xml, const std::string& path, const QuarkSpinType& value);
} // namespace Kestrel
