// The measurement "QQBAR": all spin components of a quark and an antiquark, to a file.
#pragma once

#include <string>

namespace Kestrel::InlineQQbarEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineQQbarEnv
