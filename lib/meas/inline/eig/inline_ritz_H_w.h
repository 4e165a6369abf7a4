// The measurement "RITZ_KS_HERM_WILSON": low modes of a Hermitian Wilson-type operator, for the store.
#pragma once

#include <string>

namespace Kestrel::InlineRitzEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineRitzEnv
