// The measurement "QQQ": all spin components of three quarks, to a file.
#pragma once

#include <string>

namespace Kestrel::InlineQQQEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineQQQEnv
