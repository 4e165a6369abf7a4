// Fields and gauge fields in the precision of a file.
#pragma once

#include "kestrel.h"
#include "wren_rounding.h"

namespace Kestrel {
// The same numbers in another precision; in their own, the object itself.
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

// The same for a file that is written. A number that is too large for it ends the run, with its name. Collective.
template <class To, class From> decltype(auto) inPrecisionOf(const std::string& file, const From& from)
{
  const RoundingToSingle rounding;
  decltype(auto) rounded = inPrecision<To>(from);
  rounding.finish(file);
  return rounded;
}
} // namespace Kestrel
