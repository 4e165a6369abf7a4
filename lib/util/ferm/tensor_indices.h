// The check that the three-index tensors share.
#pragma once

#include "kestrel.h"

#include <string>

namespace Kestrel {
// Ends the run unless i is from 0 to extent - 1, and j and k are from 0 to 2. The message names the tensor and its
// indices.
inline void checkTensorIndices(const std::string& tensor, const std::string& names, int i, int extent, int j, int k)
{
  const auto within = [](int index, int extent) { return index >= 0 && index < extent; };
  if (within(i, extent) && within(j, 3) && within(k, 3)) return;
  const std::string indices = std::to_string(i) + " " + std::to_string(j) + " " + std::to_string(k);
  abortRun(tensor + ": indices out of bounds: " + names + "=" + indices);
}
} // namespace Kestrel
