// The measurement "MAKE_SOURCE_FERM": a source of one column.
#pragma once

#include <string>

namespace Kestrel::InlineMakeSourceFermEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineMakeSourceFermEnv
