// The measurement "EIGBNDSMDAGM": the lowest and the highest eigenvalue of M^dag M.
#pragma once

#include <string>

namespace Kestrel::InlineEigBndsMdagMEnv {
extern const std::string name;
bool registerAll();
} // namespace Kestrel::InlineEigBndsMdagMEnv
