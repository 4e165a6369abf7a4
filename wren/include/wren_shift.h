// Shifts of fields and formulas: shift(f, FORWARD, mu) at x is f at x + mu, periodic. Collective.
#pragma once

#include "wren_map.h"
#include "wren_types.h"

namespace Wren {

inline constexpr int FORWARD = 1, BACKWARD = -1;

// The map of a field, or of a formula's value.
template <class T> OLattice<T> moved(const Map& map, const OLattice<T>& f)
{
  OLattice<T> result;
  map.apply(&f.elem(0), &result.elem(0));
  return result;
}
template <class Tree, class T> OLattice<T> moved(const Map& map, const WrenExpr<Tree, OLattice<T>>& f)
{
  return moved(map, OLattice<T>(f));
}

} // namespace Wren
