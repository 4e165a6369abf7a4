/*
 * Sums the series on groups of sites, then reunitarizes the whole field if asked to.
 */
#include "util/gauge/expsu3.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
void expsu3(LatticeColorMatrix& a, Reunitarize opt)
{
  forEachSiteInLanes(all, [&](const LaneSites& lanes) {
    const ColorMatrixOf<Lanes> A = load(a, lanes), A2 = A * A;
    store(polynomial(exponentialSeries(Invariants<Lanes>(A, A2), 12), A, A2), a, lanes);
  });
  // REUNIT_ABORT, too, leaves the plain series result, without a check.
  if (opt != REUNIT_LABEL) return;
  int numbad;
  reunit(a, numbad, REUNIT_LABEL);
  // numbad covers all nodes, so they all take the same branch.
  if (numbad > 0) Wren_error_exit("found some matrices violating unitarity");
}
} // namespace Kestrel
