#include "util/gauge/sunfill.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
void sunFill(LatticeColorMatrix& dest, const multi1d<LatticeReal>& r, int su2_index, const Subset& s)
{
  const ColorPair colors = su2Colors(su2_index);
  forEachSite(s, [&](int site) {
    ColorMatrixSite u;
    convert(u, scalar(scalar(RScalar(1.0))));
    multiplyLeft({number(r[0].elem(site)), number(r[1].elem(site)), number(r[2].elem(site)), number(r[3].elem(site))},
                 colors, u);
    dest.elem(site) = u;
  });
}
} // namespace Kestrel
