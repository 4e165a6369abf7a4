// The measurement "QQQ_NUCNUC": blocks of baryons and mesons, open at the source, for systems of several hadrons.
#pragma once

#include <string>

namespace Kestrel::InlineQQQNucNucEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineQQQNucNucEnv
