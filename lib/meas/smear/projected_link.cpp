/*
 * Adds a weighted link and its staples site by site, then has the sum projected onto SU(3).
 */
#include "meas/smear/projected_link.h"

#include "util/gauge/sun_proj.h"

namespace Kestrel {
LatticeColorMatrix projectedLink(const LatticeColorMatrix& U, double weight, const std::vector<Staples>& staples,
                                 const Real& BlkAccu, int BlkMax)
{
  const StapleSums C({staples});
  LatticeColorMatrix W, link;
  forEachSiteNearTheLast([&](int i) {
    link.elem(i) = U.elem(i);
    // W is the adjoint of the sum. C was built from a single list of staples, hence index 0.
    W.elem(i) = adj(scalar(scalar(RScalar(weight))) * U.elem(i) + C.at(0, i));
  });
  sun_proj(W, link, BlkAccu, BlkMax);
  return link;
}
} // namespace Kestrel
