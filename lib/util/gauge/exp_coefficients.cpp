// Morningstar and Peardon, Phys. Rev. D 69 (2004) 054501.
#include "util/gauge/exp_coefficients.h"

#include <algorithm>

namespace Kestrel {
namespace {
using Z = RComplex<double>;

// Near zero the closed form loses digits to cancellation, the derivatives first.
constexpr double smallC1 = 0.004;

// Sums (iQ)^n / n! with the higher powers reduced by Q^3 = c1 Q + c0: the term -i Q^3 / 6 adds -c0
// / 6 to the imaginary part of f0 and -c1 / 6 to that of f1. Holds for either sign of c0.
ThreeComplex seriesCoefficients(double c0, double c1, ExpDerivatives* derivatives)
{
  if (derivatives) {
    // The series returned below, differentiated term by term: -c0 / 6 * (-c1 / 20) in f0 gives c0
    // / 120 here.
    derivatives->b1 = {Z(0, c0 / 120 * (1 - c1 / 21)),
                       Z(-c0 / 360 * (1 - 3 * c1 / 56), -1. / 6 * (1 - c1 / 10 * (1 - c1 / 28))),
                       Z(1. / 24 * (1 - c1 / 15 * (1 - 3 * c1 / 112)), -c0 / 2520 * (1 - c1 / 24))};
    derivatives->b2 = {Z(-c0 / 360, -1. / 6 * (1 - c1 / 20 * (1 - c1 / 42))),
                       Z(1. / 24 * (1 - c1 / 15 * (1 - 3 * c1 / 112)), -c0 / 2520),
                       Z(c0 / 20160, 1. / 120 * (1 - c1 / 21 * (1 - c1 / 48)))};
  }
  return {
      Z(1 - c0 * c0 / 720, -c0 / 6 * (1 - c1 / 20 * (1 - c1 / 42))),
      Z(c0 / 24 * (1 - c1 / 15 * (1 - 3 * c1 / 112)), 1 - c1 / 6 * (1 - c1 / 20 * (1 - c1 / 42)) - c0 * c0 / 5040),
      Z(-0.5 + c1 / 24 * (1 - c1 / 30 * (1 - c1 / 56)) + c0 * c0 / 40320, c0 / 120 * (1 - c1 / 21 * (1 - c1 / 48)))};
}
} // namespace

ThreeComplex expCoefficients(double c0, double c1, ExpDerivatives* derivatives)
{
  // The negated test also sends a c1 that is no number to the series. Zero has to go there too, as
  // c0max would be 0.
  if (!(c1 >= smallC1)) return seriesCoefficients(c0, c1, derivatives);

  // The eigenvalues of Q are 2u and -u +- w. Where two are equal, rounding may carry |c0| beyond its maximum.
  const double root = std::sqrt(c1 / 3), c0max = 2 * root * root * root;
  // For c0 = 2 and c1 = 3, root is 1 and theta is 0, so u = 1 and w = 0: the eigenvalues are 2, -1
  // and -1.
  const double theta = std::acos(std::min(1.0, std::fabs(c0) / c0max));
  const double u = root * std::cos(theta / 3), w = std::sqrt(c1) * std::sin(theta / 3);
  const double u2 = u * u, w2 = w * w, cosu = std::cos(u), sinu = std::sin(u), cosw = std::cos(w);
  // w is 0 where two eigenvalues are equal, and sin(w) / w would be 0 / 0.
  const bool smallW = w < 0.05;
  const double xi0 = smallW ? 1 - w2 / 6 * (1 - w2 / 20 * (1 - w2 / 42)) : std::sin(w) / w;
  const Z e2iu(2 * cosu * cosu - 1, 2 * cosu * sinu), emiu(cosu, -sinu);

  // Using |c0| keeps theta / 3 at or below pi / 6, so D lies between 2 c1 and 3 c1. With a
  // negative c0 it could reach pi / 3, where D is 0.
  const double D = 9 * u2 - w2;
  ThreeComplex f = {(u2 - w2) * e2iu + emiu * Z(8 * u2 * cosw, 2 * u * (3 * u2 + w2) * xi0),
                    2 * u * e2iu - emiu * Z(2 * u * cosw, (w2 - 3 * u2) * xi0), e2iu - emiu * Z(cosw, 3 * u * xi0)};
  for (Z& fj : f) fj = 1 / D * fj;

  if (derivatives) {
    const double xi1 = smallW ? -(1. / 3 - w2 / 30 * (1 - w2 / 28 * (1 - w2 / 54))) : (cosw - xi0) / w2;
    const ThreeComplex r1 = {
        // df/du and (df/dw) / w of D f
        Z(2 * u, 2 * (u2 - w2)) * e2iu +
            2.0 * emiu * Z(u * (8 * cosw + (3 * u2 + w2) * xi0), (9 * u2 + w2) * xi0 - 4 * u2 * cosw),
        Z(2, 4 * u) * e2iu + emiu * Z((3 * u2 - w2) * xi0 - 2 * cosw, 2 * u * (cosw + 3 * xi0)),
        Z(0, 2) * e2iu + emiu * Z(-3 * u * xi0, cosw - 3 * xi0)};
    const ThreeComplex r2 = {-2.0 * e2iu + emiu * Z(-8 * u2 * xi0, 2 * u * (cosw + xi0 + 3 * u2 * xi1)),
                             emiu * Z(2 * u * xi0, 3 * u2 * xi1 - cosw - xi0), emiu * Z(xi0, -3 * u * xi1)};
    const double norm = 1 / (2 * D * D);
    for (int j = 0; j < 3; ++j) {
      // The chain rule from u and w to c1, with f already divided by D. The last term is the
      // derivative of D, 18 u by u and -2 w by w: 2u * 18u - 2 (3 u2 - w2) = 2 (15 u2 + w2).
      derivatives->b1[j] = norm * (2 * u * r1[j] + (3 * u2 - w2) * r2[j] - 2 * (15 * u2 + w2) * f[j]);
      derivatives->b2[j] = norm * (r1[j] - 3 * u * r2[j] - 24 * u * f[j]);
    }
  }

  // All this was for |c0|: f_j(-Q) = (-1)^j conj(f_j(Q)).
  if (c0 < 0)
    for (int j = 0; j < 3; ++j) {
      const double sign = j == 1 ? -1 : 1;
      f[j] = sign * conj(f[j]);
      if (derivatives) {
        derivatives->b1[j] = sign * conj(derivatives->b1[j]);
        // One more minus sign than b1, because c0 changes sign with Q and c1 does not.
        derivatives->b2[j] = -sign * conj(derivatives->b2[j]);
      }
    }
  return f;
}
} // namespace Kestrel
