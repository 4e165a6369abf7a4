// Ends the run at a parameter record of an unknown version.
#pragma once

#include "kestrel.h"

namespace Kestrel {
[[noreturn]] inline void abortUnsupportedVersion(const std::string& record, int version)
{
  abortRun(record + " parameter version " + std::to_string(version) + " unsupported.");
}
} // namespace Kestrel
