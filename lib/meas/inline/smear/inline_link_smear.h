// The measurement "LINK_SMEAR": a smeared copy of a gauge field.
#pragma once

#include <string>

namespace Kestrel::InlineLinkSmearEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineLinkSmearEnv
