// Three complex numbers in vector registers: rows and columns of a colour matrix, and sums of their multiples.
#pragma once

#include "wren_sitetypes.h"

#include <cstring>

namespace Wren {

class ColorRow
{
  typedef double Two __attribute__((vector_size(32))); // two complex numbers
  typedef double One __attribute__((vector_size(16)));

public:
  ColorRow() = default;
  WREN_INLINE explicit ColorRow(const RComplex<double>* a)
  {
    std::memcpy(&low, a, sizeof low);
    std::memcpy(&high, a + 2, sizeof high);
  }
  WREN_INLINE ColorRow(const RComplex<double>& a, const RComplex<double>& b, const RComplex<double>& c)
      : low{a.real(), a.imag(), b.real(), b.imag()}, high{c.real(), c.imag()}
  {
  }
  WREN_INLINE void store(RComplex<double>* a) const
  {
    std::memcpy(&a->real(), &low, sizeof low);
    std::memcpy(&a[2].real(), &high, sizeof high);
  }

  friend WREN_INLINE ColorRow operator+(ColorRow a, const ColorRow& b)
  {
    a.low += b.low;
    a.high += b.high;
    return a;
  }
  friend WREN_INLINE ColorRow operator*(double s, ColorRow a)
  {
    a.low *= s;
    a.high *= s;
    return a;
  }
  // a + i b and a - i b
  friend WREN_INLINE ColorRow addTimesI(const ColorRow& a, const ColorRow& b) { return a + b.swapped(-1, 1); }
  friend WREN_INLINE ColorRow subtractTimesI(const ColorRow& a, const ColorRow& b) { return a + b.swapped(1, -1); }
  friend WREN_INLINE ColorRow conj(ColorRow a)
  {
    a.low *= Two{1, -1, 1, -1};
    a.high *= One{1, -1};
    return a;
  }

private:
  WREN_INLINE ColorRow swapped(double re, double im) const
  {
    ColorRow r;
    r.low = __builtin_shufflevector(low, low, 1, 0, 3, 2) * Two{re, im, re, im};
    r.high = __builtin_shufflevector(high, high, 1, 0) * One{re, im};
    return r;
  }

  Two low;
  One high;
};

// The sum of a_k b_k for complex a_k and rows b_k. The i of the imaginary parts is applied once, at the end.
template <class Row> class RowSum
{
public:
  RowSum() = default;
  WREN_INLINE RowSum(const RComplex<double>& a, const Row& b) : re(a.real() * b), im(a.imag() * b) {}
  WREN_INLINE void add(const RComplex<double>& a, const Row& b)
  {
    re = re + a.real() * b;
    im = im + a.imag() * b;
  }
  WREN_INLINE Row value() const { return addTimesI(re, im); }
  WREN_INLINE Row valueOfConj() const { return subtractTimesI(re, im); } // with conj(a_k) in place of a_k

private:
  Row re{}, im{};
};
using ColorRowSum = RowSum<ColorRow>;

} // namespace Wren
