/*
 * Projects the 2x2 block of two colours onto four real components, site by site; sites outside the
 * subset keep their values in r.
 */
#include "util/gauge/su2extract.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
ColorPair su2Colors(int su2_index)
{
  constexpr ColorPair pairs[] = {{0, 1}, {1, 2}, {0, 2}};
  if (su2_index < 0 || su2_index > 2) Wren_error_exit("Trouble with SU2 subgroup index");
  return pairs[su2_index];
}

void su2Extract(multi1d<LatticeReal>& r, const LatticeColorMatrix& source, int su2_index, const Subset& s)
{
  if (r.size() != 4) abortRun("su2Extract: return result invalid size");
  const auto [i, j] = su2Colors(su2_index);
  forEachSite(s, [&, i = i, j = j](int site) {
    const auto& M = source.elem(site).elem();
    // A unit matrix gives x = (2, 0, 0, 0), for the factor 1/2 is left out.
    const SU2Components<double> x = su2Part(M.elem(i, i), M.elem(i, j), M.elem(j, i), M.elem(j, j));
    for (int k = 0; k < 4; ++k) r[k].elem(site) = scalar(scalar(RScalar(x[k])));
  });
}
} // namespace Kestrel
