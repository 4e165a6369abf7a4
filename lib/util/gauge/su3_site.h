// SU(3) at one site: the steps that functions of whole fields and fused kernels are made of.
#pragma once

#include "kestrel.h"

#include <algorithm>
#include <array>

namespace Kestrel {
using ColorMatrixSite = ColorMatrixOf<double>;

WREN_INLINE ComplexSite<double> complexSite(double re, double im) { return scalar(RComplex(re, im)); }
WREN_INLINE double realPart(const ComplexSite<double>& z) { return z.elem().elem().real(); }
WREN_INLINE double imagPart(const ComplexSite<double>& z) { return z.elem().elem().imag(); }
WREN_INLINE double number(const RealSite<double>& x) { return x.elem().elem().elem(); }

// --- Reunitarisation ------------------------------------------------------------------------------------------------

using ColorColumn = PColorVector<RComplex<double>, Nc>;

WREN_INLINE ColorColumn column(const ColorMatrixSite& u, int j)
{
  ColorColumn v;
  for (int i = 0; i < Nc; ++i) v.elem(i) = u.elem().elem(i, j);
  return v;
}
WREN_INLINE void setColumn(ColorMatrixSite& u, int j, const ColorColumn& v)
{
  for (int i = 0; i < Nc; ++i) u.elem().elem(i, j) = v.elem(i);
}

// The first two columns made orthonormal, the third the conjugate of their cross product. Returns the square of how far
// u was from SU(3).
WREN_INLINE double reunitarize(ColorMatrixSite& u)
{
  ColorColumn a = column(u, 0), b = column(u, 1), c;
  const double length0 = std::sqrt(number(localNorm2(a)));
  a = scalar(RScalar(1 / length0)) * a;
  const ComplexSite<double> overlap = localInnerProduct(a, b);
  b = b - overlap.elem() * a;
  const double length1 = std::sqrt(number(localNorm2(b)));
  b = scalar(RScalar(1 / length1)) * b;
  for (int i = 0; i < Nc; ++i) {
    const int j = (i + 1) % Nc, k = (i + 2) % Nc;
    c.elem(i) = conj(a.elem(j) * b.elem(k) - a.elem(k) * b.elem(j));
  }
  const double change = number(localNorm2(column(u, 2) - c));
  setColumn(u, 0, a), setColumn(u, 1, b), setColumn(u, 2, c);
  return (1 - length0) * (1 - length0) + number(localNorm2(overlap)) + (1 - length1) * (1 - length1) + change;
}

// --- The algebra and the exponential --------------------------------------------------------------------------------

// The traceless anti-Hermitian part.
WREN_INLINE ColorMatrixSite algebraPart(const ColorMatrixSite& a)
{
  ColorMatrixSite r = scalar(scalar(RScalar(0.5))) * (a - adj(a));
  const double third = imagPart(trace(r)) / 3;
  for (int i = 0; i < Nc; ++i) r.elem().elem(i, i).imag() -= third;
  return r;
}

// exp(a) of a traceless anti-Hermitian a, exact.
ColorMatrixSite exponential(const ColorMatrixSite& a);

// --- SU(2) subgroups: x0 + i (x1 s1 + x2 s2 + x3 s3) in the rows and columns of two colours --------------------------

struct ColorPair
{
  int i, j;
};
ColorPair su2Colors(int su2_index); // (0,1), (1,2), (0,2); another index ends the run

using SU2Components = std::array<double, 4>;

// Twice the SU(2) part of a block of four entries.
WREN_INLINE SU2Components su2Part(const RComplex<double>& ii, const RComplex<double>& ij, const RComplex<double>& ji,
                                  const RComplex<double>& jj)
{
  return {ii.real() + jj.real(), ij.imag() + ji.imag(), ij.real() - ji.real(), ii.imag() - jj.imag()};
}

// u = g u for g in the subgroup.
WREN_INLINE void multiplyLeft(const SU2Components& g, const ColorPair& c, ColorMatrixSite& u)
{
  const RComplex a(g[0], g[3]), b(g[2], g[1]);
  for (int k = 0; k < Nc; ++k) {
    RComplex<double>&x = u.elem().elem(c.i, k), &y = u.elem().elem(c.j, k);
    const RComplex<double> ax = a * x + b * y;
    y = conj(a) * y - conj(b) * x;
    x = ax;
  }
}

// u = g u with the g of the subgroup that makes Re tr(g u w) largest. Where all serve alike, u stays.
WREN_INLINE void maximizeTrace(ColorMatrixSite& u, const ColorMatrixSite& w, const ColorPair& c)
{
  const auto product = [&](int i, int j) {
    const auto &a = u.elem(), &b = w.elem();
    return a.elem(i, 0) * b.elem(0, j) + a.elem(i, 1) * b.elem(1, j) + a.elem(i, 2) * b.elem(2, j);
  };
  const SU2Components r = su2Part(product(c.i, c.i), product(c.i, c.j), product(c.j, c.i), product(c.j, c.j));
  const double norm = std::sqrt(r[0] * r[0] + r[1] * r[1] + r[2] * r[2] + r[3] * r[3]);
  if (norm > fuzz) multiplyLeft({r[0] / norm, -r[1] / norm, -r[2] / norm, -r[3] / norm}, c, u);
}
} // namespace Kestrel
