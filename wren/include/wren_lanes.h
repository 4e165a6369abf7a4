// Numbers side by side in a vector register, each in its lane. What the lanes hold is the user's choice:
//
//   colours      ColorRow, here                         products of site values
//   sites        Lanes, wren_lanes_sites.h              site functions with long chains of dependent steps
//   fields       ComplexLanes, wren_lanefield.h         columns of a propagator, slices of a fifth dimension
//
// wren_stencil.h sums over the neighbours of such fields.
#pragma once

#include "wren_sitetypes.h"

#include <cstring>
#include <utility>

namespace Wren {
// How many doubles fill a vector register of the machine that is compiled for.
#if defined __AVX512F__
inline constexpr int laneCount = 8;
#elif defined __AVX__
inline constexpr int laneCount = 4;
#else
inline constexpr int laneCount = 2;
#endif

template <int n> struct VectorOfDoubles
{
  typedef double Type __attribute__((vector_size(8 * n)));
};
template <int n> using Doubles = typename VectorOfDoubles<n>::Type;
using Lanes = Doubles<laneCount>;

// WREN_INLINE_LAMBDA, written behind a lambda's parameters, inlines it into a kernel, since a call would put the
// registers on the stack. Not with the sanitizers, whose checks make such a kernel take minutes to compile.
#ifdef __SANITIZE_ADDRESS__
#define WREN_INLINE_LAMBDA __attribute__((noinline))
#else
#define WREN_INLINE_LAMBDA __attribute__((always_inline))
#endif

// Calls f(k) for k from 0 to n - 1. Each k is a constant that a template can take.
template <class F, int... k> WREN_INLINE void unrolled(const F& f, std::integer_sequence<int, k...>)
{
  (f(std::integral_constant<int, k>()), ...);
}
template <int n, class F> WREN_INLINE void unrolled(const F& f) { unrolled(f, std::make_integer_sequence<int, n>()); }

// Picks numbers from two vectors: element k of the result is element from(k) of a and b joined end to end.
template <auto from, class V, int... k> WREN_INLINE V shuffled(const V& a, const V& b, std::integer_sequence<int, k...>)
{
  return __builtin_shufflevector(a, b, from(k)...);
}
template <auto from, class V> WREN_INLINE V shuffled(const V& a, const V& b)
{
  return shuffled<from>(a, b, std::make_integer_sequence<int, sizeof(V) / sizeof(double)>());
}

// n complex numbers side by side, on which an operation acts at once. ComplexPack{} is zero.
template <int n> struct ComplexPack
{
  using Numbers = Doubles<2 * n>;
  Numbers numbers; // real, imaginary, real, ...

  static WREN_INLINE ComplexPack load(const RComplex<double>* z)
  {
    ComplexPack a;
    std::memcpy(&a.numbers, z, sizeof a);
    return a;
  }
  WREN_INLINE void store(RComplex<double>* z) const { std::memcpy(&z->real(), &numbers, sizeof numbers); }
  WREN_INLINE RComplex<double> operator[](int lane) const { return {numbers[2 * lane], numbers[2 * lane + 1]}; }
  WREN_INLINE void set(int lane, const RComplex<double>& z)
  {
    numbers[2 * lane] = z.real();
    numbers[2 * lane + 1] = z.imag();
  }

  friend WREN_INLINE ComplexPack operator+(const ComplexPack& a, const ComplexPack& b)
  {
    return {a.numbers + b.numbers};
  }
  friend WREN_INLINE ComplexPack operator-(const ComplexPack& a, const ComplexPack& b)
  {
    return {a.numbers - b.numbers};
  }
  friend WREN_INLINE ComplexPack operator*(double a, const ComplexPack& b) { return {a * b.numbers}; }
  // Multiplies each complex number b_k by a real factor a_k. Here a holds each factor twice: a_0, a_0, a_1, a_1, ...
  friend WREN_INLINE ComplexPack operator*(const Numbers& a, const ComplexPack& b) { return {a * b.numbers}; }
  WREN_INLINE Numbers realParts() const { return shuffled<realPlace>(numbers, numbers); }
  WREN_INLINE Numbers imagParts() const { return shuffled<imagPlace>(numbers, numbers); }

  friend WREN_INLINE ComplexPack conj(const ComplexPack& a) { return {a.numbers * alternating(1, -1)}; }

  // Computes a + i^power b.
  friend WREN_INLINE ComplexPack addTimesPowerOfI(const ComplexPack& a, int power, const ComplexPack& b)
  {
    if (power % 2 == 0) return power & 2 ? a - b : a + b;
    const Numbers swapped = shuffled<otherPlace>(b.numbers, b.numbers);
    return {power & 2 ? a.numbers - swapped * alternating(-1, 1) : a.numbers + swapped * alternating(-1, 1)};
  }

private:
  static constexpr int realPlace(int k) { return k & ~1; }
  static constexpr int imagPlace(int k) { return k | 1; }
  static constexpr int otherPlace(int k) { return k ^ 1; }
  static WREN_INLINE Numbers alternating(double re, double im)
  {
    return [=]<int... k>(std::integer_sequence<int, k...>) { return Numbers{(k % 2 ? im : re)...}; }
    (std::make_integer_sequence<int, 2 * n>());
  }
};

// How many complex numbers fill a vector register.
inline constexpr int complexLaneCount = laneCount / 2;
using ComplexLanes = ComplexPack<complexLaneCount>;

// A row or a column of a colour matrix, held in vector registers.
class ColorRow
{
public:
  ColorRow() = default;
  WREN_INLINE explicit ColorRow(const RComplex<double>* a) : low(Two::load(a)), high(One::load(a + 2)) {}
  WREN_INLINE ColorRow(const RComplex<double>& a, const RComplex<double>& b, const RComplex<double>& c)
      : low{{a.real(), a.imag(), b.real(), b.imag()}}, high{{c.real(), c.imag()}}
  {
  }
  WREN_INLINE void store(RComplex<double>* a) const { low.store(a), high.store(a + 2); }

  friend WREN_INLINE ColorRow operator+(const ColorRow& a, const ColorRow& b)
  {
    return {a.low + b.low, a.high + b.high};
  }
  friend WREN_INLINE ColorRow operator*(double s, const ColorRow& a) { return {s * a.low, s * a.high}; }
  friend WREN_INLINE ColorRow conj(const ColorRow& a) { return {conj(a.low), conj(a.high)}; }
  friend WREN_INLINE ColorRow addTimesPowerOfI(const ColorRow& a, int power, const ColorRow& b)
  {
    return {addTimesPowerOfI(a.low, power, b.low), addTimesPowerOfI(a.high, power, b.high)};
  }

private:
  using Two = ComplexPack<2>;
  using One = ComplexPack<1>;
  WREN_INLINE ColorRow(const Two& low, const One& high) : low(low), high(high) {}

  Two low;
  One high;
};

// The sum of a_k b_k over k, for complex numbers a_k and complex vectors b_k. Sums (Re a_k) b_k and (Im a_k) b_k apart,
// which is faster, and multiplies the second sum by i at the end.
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
  WREN_INLINE Row value() const { return addTimesPowerOfI(re, 1, im); }
  WREN_INLINE Row valueOfConj() const { return addTimesPowerOfI(re, 3, im); } // with conj(a_k) in place of a_k

private:
  Row re{}, im{};
};
using ColorRowSum = RowSum<ColorRow>;
} // namespace Wren
