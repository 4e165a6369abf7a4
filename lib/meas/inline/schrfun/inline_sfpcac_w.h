// The measurement "SCHROEDINGER_FUNCTIONAL_PCAC": correlators for the PCAC mass, for Z_V and for Z_A.
#pragma once

#include <string>

namespace Kestrel::InlineSFpcacEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineSFpcacEnv
