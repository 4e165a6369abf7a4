// The measurement "QPROPADD": a weighted sum of two propagators.
#pragma once

#include <string>

namespace Kestrel::InlineQpropAddEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineQpropAddEnv
