/*
 * Covers the distance by repeated shifts over one site.
 */
#include "util/gauge/shift2.h"

namespace Kestrel {
LatticeColorMatrix shift2(const LatticeColorMatrix& s1, int isign, int dir, int level)
{
  LatticeColorMatrix result = shift(s1, isign, dir);
  // Starts at 1 because one shift is done: level 2 adds three, making four.
  for (int n = 1; n < 1 << level; ++n) result = shift(result, isign, dir);
  return result;
}
} // namespace Kestrel
