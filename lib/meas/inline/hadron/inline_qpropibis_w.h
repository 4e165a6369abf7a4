// The measurement "QPROPIBIS": a propagator file rewritten in double precision and in any volume format.
#pragma once

#include <string>

namespace Kestrel::InlineQpropIbisEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineQpropIbisEnv
