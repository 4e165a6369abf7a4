// The measurement "BAR3PTFN": form factors, into a binary file.
#pragma once

#include <string>

namespace Kestrel::InlineBar3ptfnEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineBar3ptfnEnv
