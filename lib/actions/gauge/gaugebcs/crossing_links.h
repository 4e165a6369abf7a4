// The links that lead from the last slice of a direction across the boundary to its first slice.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Multiplies the links of direction mu that cross the boundary by a real or complex factor.
template <class Factor> void multiplyCrossingLinks(LatticeColorMatrix& u, int mu, const Factor& factor)
{
  const int last = Layout::lattSize()[mu] - 1;
  Layout::forEachSite([&](int i, const Coords& x) {
    if (x[mu] == last) u.elem(i) = factor.elem() * u.elem(i);
  });
}
} // namespace Kestrel
