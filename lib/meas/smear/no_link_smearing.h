// The link smearing that leaves the links as they are.
#pragma once

#include <string>

namespace Kestrel::NoLinkSmearingEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::NoLinkSmearingEnv
