// The measurement "SEQSOURCE": a sequential source from forward propagators.
#pragma once

#include <string>

namespace Kestrel::InlineSeqSourceEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineSeqSourceEnv
