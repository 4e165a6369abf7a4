// Finds numbers that are too large for a file of single precision.
#pragma once

#include "wren_parscalar_specific.h"
#include "wren_util.h"

#include <cfenv>

namespace Wren {

// Finds out whether numbers become infinite when they are rounded to single precision. Between its construction and
// finish() nothing else may be computed, since it looks at the processor's overflow flag.
class RoundingToSingle
{
public:
  RoundingToSingle() { std::feclearexcept(FE_OVERFLOW); }

  bool overflowed() const { return std::fetestexcept(FE_OVERFLOW); } // on this node

  // Ends the run if a number on any node was too large for single precision. The message names the file. Collective.
  void finish(const std::string& file) const
  {
    if (Internal::onAnyNode(overflowed())) fail(file);
  }

  // Ends the run with the message that a number is too large for single precision in this file. The primary node has to
  // call this, since it alone prints.
  [[noreturn]] static void fail(const std::string& file)
  {
    abortRun("A number is too large for single precision in file ", file);
  }
};

} // namespace Wren
