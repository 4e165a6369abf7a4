/*
 * Turns uniform random numbers into roots of unity, one spin and colour component at a time.
 */
#include "meas/sources/zN_src.h"

#include <cmath>

namespace Kestrel {
void zN_src(LatticeFermion& a, int N)
{
  if (N == 0) abortRun("zN_src: Z(N) noise needs an N other than 0");
  const double step = twopi / N;
  LatticeReal uniform;
  for (int s = 0; s < Ns; ++s)
    for (int c = 0; c < Nc; ++c) {
      random(uniform);
      forEachSite(all, [&](int i) {
        // With N = 4, a draw of 0.6 gives floor(2.4) = 2 and theta = pi.
        const double theta = step * std::floor(N * *numbersOf(uniform.elem(i)));
        a.elem(i).elem(s).elem(c) = RComplex<double>(std::cos(theta), std::sin(theta));
      });
    }
}
} // namespace Kestrel
