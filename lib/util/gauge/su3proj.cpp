/*
 * Turns u towards a larger trace with w in place, a group of lanes at a time: load, maximise
 * within one colour pair, store back.
 */
#include "util/gauge/su3proj.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
void su3proj(LatticeColorMatrix& u, const LatticeColorMatrix& w, int su2_index, const Subset& s)
{
  const ColorPair colors = su2Colors(su2_index);
  forEachSiteInLanes(s, [&](const LaneSites& lanes) {
    ColorMatrixOf<Lanes> v = load(u, lanes);
    maximizeTrace(v, load(w, lanes), colors);
    store(v, u, lanes);
  });
}
} // namespace Kestrel
