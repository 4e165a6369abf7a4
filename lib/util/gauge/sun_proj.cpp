/*
 * Raises the trace of v w by repeated sweeps over the three colour pairs, each pair working on the
 * matrix that the one before it left, and stops once the global trace settles.
 */
#include "util/gauge/sun_proj.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
void sun_proj(const LatticeColorMatrix& w, LatticeColorMatrix& v, const Real& BlkAccu, int BlkMax, const Subset& s)
{
  const ColorPair subgroups[] = {su2Colors(0), su2Colors(1), su2Colors(2)};
  double old = toDouble(sum(real(trace(v * w)), s));
  // Starts at 1, so that the first sweep runs for a BlkAccu below 1.
  double change = 1;
  for (int sweep = 0; change > toDouble(BlkAccu) && sweep < BlkMax; ++sweep) {
    double now = 0;
    forEachSiteInLanes(s, [&](const LaneSites& lanes) { // 432 bytes a site
      ColorMatrixOf<Lanes> u = load(v, lanes);
      const ColorMatrixOf<Lanes> target = load(w, lanes);
      for (const ColorPair& colors : subgroups) maximizeTrace(u, target, colors);
      reunitarize(u);
      store(u, v, lanes);
      const Lanes traces = realPart(traceMultiply(u, target));
      for (int l = 0; l < lanes.count; ++l) now += traces[l];
    });
    // The nodes must see the same sum, or they would leave the loop after different sweeps and
    // wait for each other.
    Wren::Internal::globalSumArray(&now, 1);
    change = std::fabs((now - old) / old);
    old = now;
  }
}
} // namespace Kestrel
