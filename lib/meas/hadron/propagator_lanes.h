// The quark propagators of eight sites side by side, for contractions: every product then fills the vector registers.
#pragma once

#include "util/gauge/lanes.h"

namespace Kestrel {
using LanePropagator = PropagatorOf<Lanes>; // 18 kB
using LaneComplex = RComplex<Lanes>;

// at(l) is the propagator for lane l.
template <class F> WREN_INLINE void load(LanePropagator& q, F at)
{
  static_assert(numbers<LanePropagator> % laneCount == 0);
  for (int first = 0; first < numbers<LanePropagator>; first += laneCount) {
    std::array<Lanes, laneCount> rows;
    for (int l = 0; l < laneCount; ++l) std::memcpy(&rows[l], numbersOf(at(l)) + first, sizeof(Lanes));
    transpose(rows);
    std::memcpy(&numbersOf(q)[first], rows.data(), sizeof rows);
  }
}
WREN_INLINE void load(LanePropagator& q, const LatticePropagator& f, const LaneSites& lanes)
{
  load(
      q, [&](int l) -> const auto& { return f.elem(lanes.site[l]); });
}

WREN_INLINE void store(const LaneComplex& z, LatticeComplex& f, const LaneSites& lanes)
{
  for (int l = 0; l < lanes.count; ++l) f.elem(lanes.site[l]) = scalar(scalar(RComplex(z.real()[l], z.imag()[l])));
}
} // namespace Kestrel
