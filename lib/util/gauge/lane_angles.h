// Angles and phases of several sites at once, one in each lane of the vector registers, to 1e-15. The mathematical
// library takes one number at a time.
#pragma once

#include "kestrel.h"
#include "wren_lanes_sites.h"

#include <numbers>

namespace Kestrel {
// The angle, from 0 to pi, of a point (cosine, sine) on the upper half of the unit circle: halves it four times, then
// sums the series of atan.
WREN_INLINE Lanes angleOf(const Lanes& cosine, const Lanes& sine)
{
  Lanes x = cosine < 0 ? sine : 1.0 + cosine;
  const Lanes y = cosine < 0 ? 1.0 - cosine : sine;
  for (int halving = 1; halving < 4; ++halving) x += squareRoot(x * x + y * y);
  const Lanes t = y / x, t2 = t * t;
  Lanes series{};
  for (int n = 21; n > 0; n -= 2) series = 1.0 / n - t2 * series;
  return 16.0 * t * series;
}

// Returns exp(i angle): brings the angle to between -pi and pi, sums the series for an eighth of it, and squares the
// sum three times.
WREN_INLINE RComplex<Lanes> phaseOf(const Lanes& angle)
{
  constexpr double turn = 2 * std::numbers::pi, rounding = 0x1.8p52;
  const Lanes turns = (angle * (1 / turn) + rounding) - rounding;
  const Lanes x = 0.125 * (angle - turn * turns), x2 = x * x;
  Lanes c{}, s{};
  for (int n = 14; n > 0; n -= 2) {
    c = 1.0 - x2 * (1.0 / (n * (n - 1))) * c;
    s = 1.0 - x2 * (1.0 / (n * (n + 1))) * s;
  }
  RComplex<Lanes> phase(c, x * s);
  for (int doubling = 0; doubling < 3; ++doubling) phase = phase * phase;
  return phase;
}
} // namespace Kestrel
