// The value of a source on one site, with a single colour and spin set.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// A quark on one site: 1 at one colour and spin, 0 at the others. A colour or spin out of range ends the run; a
// staggered quark has spin 0 only.
template <class T> OScalar<T> unitQuark(int color_index, int spin_index)
{
  if (color_index < 0 || color_index >= Nc) Wren_error_exit("invalid color index");
  if (spin_index < 0 || spin_index >= numbers<T> / (2 * Nc)) Wren_error_exit("invalid spin index");
  OScalar<T> unit = zero;
  numbersOf(unit.elem())[2 * (spin_index * Nc + color_index)] = 1; // the real part
  return unit;
}
} // namespace Kestrel
