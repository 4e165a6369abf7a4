#include "util/gauge/eesu3.h"

#include "util/gauge/su3_site.h"

namespace Kestrel {
// Morningstar and Peardon, Phys. Rev. D 69 (2004) 054501: exp(iQ) = f0 + f1 Q + f2 Q^2.
ColorMatrixSite exponential(const ColorMatrixSite& a)
{
  const ColorMatrixSite Q = timesMinusI(a), Q2 = Q * Q;
  const double c0 = realPart(traceMultiply(Q, Q2)) / 3; // det Q
  const double c1 = realPart(trace(Q2)) / 2;
  ComplexSite<double> f0, f1, f2;

  if (c1 > 0.0001) {
    // Two equal eigenvalues have |c0| = c0max, and rounding may carry it beyond.
    const double root = std::sqrt(c1 / 3), c0max = 2 * root * root * root;
    const double theta = std::acos(std::min(1.0, std::fabs(c0) / c0max));
    const double u = root * std::cos(theta / 3), w = std::sqrt(c1) * std::sin(theta / 3);
    const double u2 = u * u, w2 = w * w, cosu = std::cos(u), sinu = std::sin(u), cosw = std::cos(w);
    const double xi0 = std::fabs(w) > 0.05 ? std::sin(w) / w : 1 - w2 / 6 * (1 - 0.05 * w2 * (1 - w2 / 42));
    const auto real = [](double x) { return scalar(scalar(RScalar(x))); };
    const auto e2iu = complexSite(2 * cosu * cosu - 1, 2 * cosu * sinu), eiu = complexSite(cosu, -sinu);
    const auto per = real(1 / (9 * u2 - w2));

    f0 = per * (real(u2 - w2) * e2iu + eiu * complexSite(8 * u2 * cosw, 2 * u * (3 * u2 + w2) * xi0));
    f1 = per * (real(2 * u) * e2iu - eiu * complexSite(2 * u * cosw, (w2 - 3 * u2) * xi0));
    f2 = per * (e2iu - eiu * complexSite(cosw, 3 * u * xi0));
    if (c0 < 0) f0 = conj(f0), f1 = -conj(f1), f2 = conj(f2);
  } else {
    f0 = complexSite(1 - c0 * c0 / 720, -c0 / 6 * (1 - c1 / 20 * (1 - c1 / 42)));
    f1 = complexSite(c0 / 24 * (1 - c1 / 15 * (1 - 3 * c1 / 112)),
                     1 - c1 / 6 * (1 - c1 / 20 * (1 - c1 / 42)) - c0 * c0 / 5040);
    f2 = complexSite(0.5 * (-1 + c1 / 12 * (1 - c1 / 30 * (1 - c1 / 56)) + c0 * c0 / 20160),
                     0.5 * (c0 / 60 * (1 - c1 / 21 * (1 - c1 / 48))));
  }
  return f0 + (f1 * Q + f2 * Q2);
}

void eesu3(LatticeColorMatrix& a)
{
  forEachSite(all, [&](int i) { a.elem(i) = exponential(a.elem(i)); });
}
} // namespace Kestrel
