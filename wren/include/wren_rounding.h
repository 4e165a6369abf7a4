// Numbers that a file of single precision cannot hold.
#pragma once

#include "wren_parscalar_specific.h"
#include "wren_util.h"

#include <cfenv>

namespace Wren {

// From its construction on numbers are rounded to single precision, and nothing else is computed. The processor's
// overflow flag is set by finite ones that become infinite, not by those that were.
class RoundingToSingle
{
public:
  RoundingToSingle() { std::feclearexcept(FE_OVERFLOW); }

  bool overflowed() const { return std::fetestexcept(FE_OVERFLOW); } // on this node

  // Ends the run with the file's name if numbers of any node have overflowed. Collective.
  void finish(const std::string& file) const
  {
    if (Internal::onAnyNode(overflowed())) fail(file);
  }

  // The same where every node has rounded the same numbers.
  [[noreturn]] static void fail(const std::string& file)
  {
    abortRun("A number is too large for single precision in file ", file);
  }
};

} // namespace Wren
