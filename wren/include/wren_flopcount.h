// Counts the floating-point operations of an algorithm on this node and reports their rate.
#pragma once

#include "wren_subset.h"

#include <cstdint>
#include <string>

namespace Wren {
class FlopCounter
{
public:
  void reset() { count = 0; }
  void addFlops(std::uint64_t n) { count += n; }
  void addSiteFlops(std::uint64_t n, const Subset& s) { count += n * s.numSiteTable(); }

  // Prints the floating-point rate of the primary node, and the sum of the rates of all nodes, on the console.
  // Collective.
  void report(const std::string& name, double seconds) const;

private:
  std::uint64_t count = 0;
};
} // namespace Wren
