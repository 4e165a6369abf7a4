#include "util/ferm/gammasgn_w.h"

#include <bit>

namespace Kestrel {
int gammaSgn(int n, int m)
{
  // Each gamma of Gamma(m) changes places with those of higher directions in Gamma(n).
  int exchanges = 0;
  for (int mu = 0; mu < 4; ++mu)
    if (m >> mu & 1) exchanges += std::popcount(unsigned(n & 15) >> (mu + 1));
  return exchanges % 2 ? -1 : 1;
}
} // namespace Kestrel
