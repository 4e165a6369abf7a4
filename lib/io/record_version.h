// What readers of parameter records say of a version that they do not know.
#pragma once

#include "kestrel.h"

namespace Kestrel {
[[noreturn]] inline void abortUnsupportedVersion(const std::string& record, int version)
{
  abortRun(record + " parameter version " + std::to_string(version) + " unsupported.");
}
} // namespace Kestrel
