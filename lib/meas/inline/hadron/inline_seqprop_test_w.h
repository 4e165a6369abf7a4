// The measurement "SEQPROP_TEST": a sequential propagator has to give the two-point function of its hadron.
#pragma once

#include <string>

namespace Kestrel::InlineSeqPropTestEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineSeqPropTestEnv
