// Converts fields and gauge fields to the precision of a file.
#pragma once

#include "kestrel.h"
#include "wren_rounding.h"

namespace Kestrel {
// Converts a field, or an array of fields, to the precision of the type To. If it has that type already, returns the
// object itself.
template <class To, class From> decltype(auto) inPrecision(From&& from)
{
  if constexpr (std::is_same_v<To, std::remove_cvref_t<From>>)
    return std::forward<From>(from);
  else if constexpr (requires { from.size(); }) {
    To to(from.size());
    for (int i = 0; i < from.size(); ++i) to[i] = from[i];
    return to;
  } else
    return To(from);
}

// Converts a field for a file that is written in the precision of the type To. A number that is too large for it ends
// the run, with the file's name. To be called on all processes.
template <class To, class From> decltype(auto) inPrecisionOf(const std::string& file, const From& from)
{
  const RoundingToSingle rounding;
  decltype(auto) rounded = inPrecision<To>(from);
  rounding.finish(file);
  return rounded;
}
} // namespace Kestrel
