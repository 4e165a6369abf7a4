#include "util/gauge/expsu3.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
namespace {
// The series with its powers above the second folded back by A^3 = -u A - i w.
ColorMatrixSite seriesOfExponential(const ColorMatrixSite& A)
{
  constexpr double per11 = 1.0 / 39916800, per12 = 1.0 / 479001600; // 1/11! and 1/12!
  const ColorMatrixSite A2 = A * A;
  const double u = -0.5 * realPart(trace(A2)), w = -imagPart(traceMultiply(A2, A)) / 3, w2 = w * w;

  const double common = ((((110 - u) * u - 7920) * u + 332640) * u - 6652800);
  const auto f0 = complexSite((w2 * ((((4 * u - 396) * u + 23760) * u - 665280) + w2) + 479001600) * per12,
                              w * (common + (110 - 3 * u) * w2) * per11);
  const auto f1 =
      complexSite((((330 - 6 * u) * u - 7920) * w2 + (common * u + 39916800)) * per11,
                  w * ((132 - 4 * u) * w2 + ((((528 - 5 * u) * u - 35640) * u + 1330560) * u - 19958400)) * per12);
  const auto f2 = complexSite(
      (((396 - 6 * u) * u - 11880) * w2 + (((((132 - u) * u - 11880) * u + 665280) * u - 19958400) * u + 239500800)) *
          per12,
      w * ((((4 * u - 330) * u + 15840) * u - 332640) + w2) * per11);
  return f0 + (f1 * A + f2 * A2);
}
} // namespace

void expsu3(LatticeColorMatrix& a, Reunitarize opt)
{
  forEachSite(all, [&](int i) { a.elem(i) = seriesOfExponential(a.elem(i)); });
  if (opt != REUNIT_LABEL) return;
  int numbad;
  reunit(a, numbad, REUNIT_LABEL);
  if (numbad > 0) Wren_error_exit("found some matrices violating unitarity");
}
} // namespace Kestrel
