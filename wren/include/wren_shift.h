// Shifts of fields and formulas: shift(f, FORWARD, mu) at x is f at x + mu, periodic. Collective.
#pragma once

#include "wren_map.h"
#include "wren_types.h"

namespace Wren {

inline constexpr int FORWARD = 1, BACKWARD = -1;

// Moves a field or the values of a formula along a map, into a new field. Values are computed on the node they come
// from.
template <LatticeOperand F> auto moved(const Map& map, const F& f)
{
  OLattice<SiteOf<F>> result;
  const auto leaf = CreateLeaf<F>::make(f);
  map.apply([&leaf](int i) -> decltype(auto) { return valueAt(leaf, i); }, &result.elem(0));
  return result;
}

} // namespace Wren
