#include "util/gauge/eesu3.h"

#include "util/gauge/exp_coefficients.h"
#include "util/gauge/su3_site.h"

namespace Kestrel {
ColorMatrixSite exponential(const ColorMatrixSite& a)
{
  const ColorMatrixSite Q = timesMinusI(a), Q2 = Q * Q;
  const double c0 = realPart(traceMultiply(Q, Q2)) / 3, c1 = realPart(trace(Q2)) / 2;
  const ThreeComplex f = expCoefficients(c0, c1);
  return scalar(scalar(f[0])) + scalar(scalar(f[1])) * Q + scalar(scalar(f[2])) * Q2;
}

void eesu3(LatticeColorMatrix& a)
{
  forEachSite(all, [&](int i) { a.elem(i) = exponential(a.elem(i)); });
}
} // namespace Kestrel
