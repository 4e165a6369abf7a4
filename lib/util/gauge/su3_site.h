// SU(3) at one site: the steps of which functions of whole fields are made. T is double, or Lanes for several sites at
// once.
#pragma once

#include "kestrel.h"
#include "wren_lanes_sites.h"

#include <array>

namespace Kestrel {
using ColorMatrixSite = ColorMatrixOf<double>;

template <class T> WREN_INLINE T realPart(const ComplexSite<T>& z) { return z.elem().elem().real(); }
template <class T> WREN_INLINE T imagPart(const ComplexSite<T>& z) { return z.elem().elem().imag(); }

// --- Reunitarisation ------------------------------------------------------------------------------------------------

template <class T> using ColorColumn = PColorVector<RComplex<T>, Nc>;

template <class T> WREN_INLINE ColorColumn<T> column(const ColorMatrixOf<T>& u, int j)
{
  ColorColumn<T> v;
  for (int i = 0; i < Nc; ++i) v.elem(i) = u.elem().elem(i, j);
  return v;
}
template <class T> WREN_INLINE void setColumn(ColorMatrixOf<T>& u, int j, const ColorColumn<T>& v)
{
  for (int i = 0; i < Nc; ++i) u.elem().elem(i, j) = v.elem(i);
}
template <class T> WREN_INLINE T length2(const ColorColumn<T>& v) { return localNorm2(v).elem().elem().elem(); }

// Brings u back to SU(3): makes the first two columns orthonormal, and the third the conjugate of their cross product.
// Returns the square of how far u was from SU(3).
template <class T> WREN_INLINE T reunitarize(ColorMatrixOf<T>& u)
{
  ColorColumn<T> a = column(u, 0), b = column(u, 1), c;
  const T length0 = squareRoot(length2(a));
  a = scalar(RScalar<T>(1.0 / length0)) * a;
  const RComplex<T> overlap = localInnerProduct(a, b).elem().elem();
  b = b - scalar(overlap) * a;
  const T length1 = squareRoot(length2(b));
  b = scalar(RScalar<T>(1.0 / length1)) * b;
  for (int i = 0; i < Nc; ++i) {
    const int j = (i + 1) % Nc, k = (i + 2) % Nc;
    c.elem(i) = conj(a.elem(j) * b.elem(k) - a.elem(k) * b.elem(j));
  }
  const T change = length2<T>(column(u, 2) - c);
  setColumn(u, 0, a), setColumn(u, 1, b), setColumn(u, 2, c);
  return (1.0 - length0) * (1.0 - length0) + (1.0 - length1) * (1.0 - length1) + change +
         overlap.real() * overlap.real() + overlap.imag() * overlap.imag();
}

// --- The algebra and the exponential --------------------------------------------------------------------------------

// The traceless anti-Hermitian part of a.
template <class T> WREN_INLINE ColorMatrixOf<T> algebraPart(const ColorMatrixOf<T>& a)
{
  ColorMatrixOf<T> r = scalar(scalar(RScalar(0.5))) * (a - adj(a));
  const T third = imagPart(trace(r)) / 3.0;
  for (int i = 0; i < Nc; ++i) r.elem().elem(i, i).imag() -= third;
  return r;
}

// The coefficients of a polynomial f[0] + f[1] a + f[2] a^2. Every function of a 3x3 matrix a can be written as one.
template <class T> using ThreeFactors = std::array<RComplex<T>, 3>;
template <class T>
WREN_INLINE ColorMatrixOf<T> polynomial(const ThreeFactors<T>& f, const ColorMatrixOf<T>& a, const ColorMatrixOf<T>& a2)
{
  return scalar(scalar(f[0])) + (scalar(scalar(f[1])) * a + scalar(scalar(f[2])) * a2);
}

// The numbers c0 and c1 in a^3 = -c1 a - i c0, which holds for a traceless anti-Hermitian 3x3 matrix a.
template <class T> struct Invariants
{
  Invariants(const ColorMatrixOf<T>& a, const ColorMatrixOf<T>& a2)
      : c0(imagPart(traceMultiply(a2, a)) / -3.0), c1(-0.5 * realPart(trace(a2)))
  {
  }
  T c0, c1;
};

// The coefficients f in exp(a) = f[0] + f[1] a + f[2] a^2, from the sum of a^n / n! up to n = terms. Higher powers of
// the 3x3 matrix a are reduced to these three by the Cayley-Hamilton theorem.
template <class T> WREN_INLINE ThreeFactors<T> exponentialSeries(const Invariants<T>& a, int terms)
{
  const T none{}, one = none + 1.0;
  ThreeFactors<T> f = {RComplex<T>(one, none), RComplex<T>(none, none), RComplex<T>(none, none)};
  for (int n = terms; n > 0; --n) { // f -> 1 + a f / n
    const double by = 1.0 / n;
    const RComplex<T> f2 = f[2];
    f[2] = RComplex<T>(by * f[1].real(), by * f[1].imag());
    f[1] = RComplex<T>(by * (f[0].real() - a.c1 * f2.real()), by * (f[0].imag() - a.c1 * f2.imag()));
    f[0] = RComplex<T>(one + by * a.c0 * f2.imag(), -by * a.c0 * f2.real());
  }
  return f;
}

// exp(a) of a traceless anti-Hermitian a, exact up to rounding, for one site in each lane.
ColorMatrixOf<Lanes> exponential(const ColorMatrixOf<Lanes>& a);

// --- SU(2) subgroups: x0 + i (x1 s1 + x2 s2 + x3 s3) in the rows and columns of two colours --------------------------

struct ColorPair
{
  int i, j;
};
ColorPair su2Colors(int su2_index); // (0,1), (1,2), (0,2); another index ends the run

template <class T> using SU2Components = std::array<T, 4>;

// Projects a 2x2 matrix, given by its elements, onto x0 + i (x1 s1 + x2 s2 + x3 s3) with real x and the Pauli matrices
// s. Returns twice the four x.
template <class T>
WREN_INLINE SU2Components<T> su2Part(const RComplex<T>& ii, const RComplex<T>& ij, const RComplex<T>& ji,
                                     const RComplex<T>& jj)
{
  return {ii.real() + jj.real(), ij.imag() + ji.imag(), ij.real() - ji.real(), ii.imag() - jj.imag()};
}

// Replaces u by g u, where g is an element of the SU(2) subgroup in the two colours c.
template <class T> WREN_INLINE void multiplyLeft(const SU2Components<T>& g, const ColorPair& c, ColorMatrixOf<T>& u)
{
  const RComplex<T> a(g[0], g[3]), b(g[2], g[1]);
  for (int k = 0; k < Nc; ++k) {
    RComplex<T>&x = u.elem().elem(c.i, k), &y = u.elem().elem(c.j, k);
    const RComplex<T> ax = a * x + b * y;
    y = conj(a) * y - conj(b) * x;
    x = ax;
  }
}

// The element g of the SU(2) subgroup in the two colours c that makes Re tr(g u w) largest, or 1 if the trace does
// not depend on g.
template <class T>
WREN_INLINE SU2Components<T> traceMaximizer(const ColorMatrixOf<T>& u, const ColorMatrixOf<T>& w, const ColorPair& c)
{
  const auto product = [&](int i, int j) {
    const auto &a = u.elem(), &b = w.elem();
    return a.elem(i, 0) * b.elem(0, j) + a.elem(i, 1) * b.elem(1, j) + a.elem(i, 2) * b.elem(2, j);
  };
  const SU2Components<T> r = su2Part(product(c.i, c.i), product(c.i, c.j), product(c.j, c.i), product(c.j, c.j));
  const T norm = squareRoot(r[0] * r[0] + r[1] * r[1] + r[2] * r[2] + r[3] * r[3]), none{};
  const T scale = norm > fuzz ? 1.0 / norm : none;
  return {norm > fuzz ? r[0] * scale : none + 1.0, -r[1] * scale, -r[2] * scale, -r[3] * scale};
}
template <class T> WREN_INLINE void maximizeTrace(ColorMatrixOf<T>& u, const ColorMatrixOf<T>& w, const ColorPair& c)
{
  multiplyLeft(traceMaximizer(u, w, c), c, u);
}
} // namespace Kestrel
