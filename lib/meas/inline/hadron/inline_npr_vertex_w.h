// The measurement "NPR_VERTEX": vertex functions of a propagator, into a record file.
#pragma once

#include <string>

namespace Kestrel::InlineNprVertexEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineNprVertexEnv
