/*
 * Exponentiates each site's matrix in place by Horner's scheme, without assuming anything about
 * its symmetry.
 */
#include "util/gauge/expm12.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
void expm12(LatticeColorMatrix& a)
{
  const auto one = scalar(scalar(RScalar(1.0)));
  forEachSite(all, [&](int i) {
    const ColorMatrixSite A = a.elem(i);
    ColorMatrixSite sum = one + scalar(scalar(RScalar(1.0 / 12))) * A;
    // Works from the innermost bracket outwards, so that A^12 collects the factors 1/12 to 1/1.
    for (int k = 11; k >= 1; --k) sum = one + scalar(scalar(RScalar(1.0 / k))) * (A * sum);
    a.elem(i) = sum;
  });
}
} // namespace Kestrel
