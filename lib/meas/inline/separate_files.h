// Files that a measurement has open together: two writers of one file would garble it, and neither would notice.
#pragma once

#include <string>
#include <vector>

namespace Kestrel {
struct NamedFile
{
  std::string element; // of the input
  std::string name;    // empty: no file
};

// Throws std::string if two are one file, however they spell it, or one is the run's output. They need not exist yet.
// Collective.
void requireSeparateFiles(const std::vector<NamedFile>& files);
} // namespace Kestrel
