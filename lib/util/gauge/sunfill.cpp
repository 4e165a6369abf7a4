/*
 * Multiplies a unit matrix at each site of the subset from the left by the four components in r,
 * which are taken as they come, without normalising them.
 */
#include "util/gauge/sunfill.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
void sunFill(LatticeColorMatrix& dest, const multi1d<LatticeReal>& r, int su2_index, const Subset& s)
{
  const ColorPair colors = su2Colors(su2_index);
  forEachSite(s, [&](int site) {
    ColorMatrixSite u;
    convert(u, scalar(scalar(RScalar(1.0))));
    SU2Components<double> g;
    for (int k = 0; k < 4; ++k) g[k] = r[k].elem(site).elem().elem().elem();
    multiplyLeft(g, colors, u);
    dest.elem(site) = u;
  });
}
} // namespace Kestrel
