#include "util/gauge/sun_proj.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
void sun_proj(const LatticeColorMatrix& w, LatticeColorMatrix& v, const Real& BlkAccu, int BlkMax, const Subset& s)
{
  const ColorPair subgroups[] = {su2Colors(0), su2Colors(1), su2Colors(2)};
  double old = toDouble(sum(real(trace(v * w)), s));
  double change = 1;
  for (int sweep = 0; change > toDouble(BlkAccu) && sweep < BlkMax; ++sweep) {
    double now = 0;
    forEachSite(s, [&](int i) { // 432 bytes a site
      ColorMatrixSite& u = v.elem(i);
      for (const ColorPair& colors : subgroups) maximizeTrace(u, w.elem(i), colors);
      reunitarize(u);
      now += realPart(traceMultiply(u, w.elem(i)));
    });
    Wren::Internal::globalSumArray(&now, 1);
    change = std::fabs((now - old) / old);
    old = now;
  }
}
} // namespace Kestrel
