#include "util/ft/plane_wave.h"

#include <cmath>

namespace Kestrel {
PlaneWave planeWave(int mu, int p, int origin)
{
  const int L = Layout::lattSize()[mu];
  PlaneWave wave;
  for (int x = 0; x < L; ++x) {
    // The nearest to zero of the equal angles: p and -p give conjugate waves to the last bit, and 0 gives 1.
    int n = int(long(p) * (x - origin) % L);
    if (2 * n > L) n -= L;
    if (2 * n < -L) n += L;
    const double angle = twopi * n / L;
    wave.emplace_back(std::cos(angle), std::sin(angle));
  }
  return wave;
}
} // namespace Kestrel
