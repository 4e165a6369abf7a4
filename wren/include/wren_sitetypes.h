// The value at one site: a spin level over a colour level over a reality level of plain numbers.
// Every level is a dense array, so a site object is one: spin slowest, then colour, then real before imaginary.
#pragma once

#include <concepts>
#include <cstdint>
#include <type_traits>

#define WREN_INLINE inline __attribute__((always_inline))

namespace Wren {

template <class T> class RScalar
{
public:
  using Number = T;
  RScalar() = default;
  WREN_INLINE constexpr RScalar(T x) : x(x) {}
  template <class S>
  requires(!std::is_same_v<S, T>) WREN_INLINE explicit(!std::is_arithmetic_v<S>) constexpr RScalar(const RScalar<S>& a)
      : x(static_cast<T>(a.elem()))
  {
  }

  WREN_INLINE T& elem() { return x; }
  WREN_INLINE const T& elem() const { return x; }

private:
  T x;
};

template <class T> class RComplex
{
public:
  using Number = T;
  RComplex() = default;
  WREN_INLINE constexpr RComplex(T re, T im) : re(re), im(im) {}
  template <class S> WREN_INLINE constexpr RComplex(const RScalar<S>& a) : re(static_cast<T>(a.elem())), im(0) {}
  template <class S>
  requires(!std::is_same_v<S, T>) WREN_INLINE constexpr RComplex(const RComplex<S>& a)
      : re(static_cast<T>(a.real())), im(static_cast<T>(a.imag()))
  {
  }

  WREN_INLINE T& real() { return re; }
  WREN_INLINE const T& real() const { return re; }
  WREN_INLINE T& imag() { return im; }
  WREN_INLINE const T& imag() const { return im; }

private:
  T re, im;
};

template <class T> class PScalar
{
public:
  using Element = T;
  PScalar() = default;
  WREN_INLINE constexpr PScalar(const T& a) : a(a) {}
  template <class S>
  requires(!std::is_same_v<S, T> && std::is_constructible_v<T, const S&>) WREN_INLINE
      constexpr PScalar(const PScalar<S>& b)
      : a(b.elem())
  {
  }

  WREN_INLINE T& elem() { return a; }
  WREN_INLINE const T& elem() const { return a; }

private:
  T a;
};

// Wraps any value in a PScalar, even another PScalar, which the constructor would only copy.
template <class T> WREN_INLINE constexpr PScalar<T> scalar(const T& a) { return a; }

// A spin or colour vector of N elements at one site. C is the class that derives from this one, such as PSpinVector, so
// that results of operations have its type.
template <class T, int N, template <class, int> class C> class PVector
{
public:
  using Element = T;
  WREN_INLINE T& elem(int i) { return a[i]; }
  WREN_INLINE const T& elem(int i) const { return a[i]; }

private:
  T a[N];
};

// An N x N spin or colour matrix at one site, row by row. C is the class that derives from this one, such as
// PColorMatrix, so that results of operations have its type.
template <class T, int N, template <class, int> class C> class PMatrix
{
public:
  using Element = T;
  WREN_INLINE T& elem(int i, int j) { return a[i * N + j]; }
  WREN_INLINE const T& elem(int i, int j) const { return a[i * N + j]; }

private:
  T a[N * N];
};

// A random seed of 47 bits in four limbs of 12, 12, 12 and 11 bits, the lowest first.
template <class T> class PSeed
{
public:
  using Element = T;
  PSeed() = default;
  WREN_INLINE explicit PSeed(std::uint64_t n)
      : a{int(n & 4095), int(n >> 12 & 4095), int(n >> 24 & 4095), int(n >> 36 & 2047)}
  {
  }

  WREN_INLINE T& elem(int i) { return a[i]; }
  WREN_INLINE const T& elem(int i) const { return a[i]; }

  WREN_INLINE std::uint64_t value() const
  {
    const auto limb = [this](int i) { return std::uint64_t(a[i].elem()); };
    return limb(0) + (limb(1) << 12) + (limb(2) << 24) + (limb(3) << 36);
  }

private:
  T a[4];
};

template <class T, int N> class PSpinVector : public PVector<T, N, PSpinVector>
{
};
template <class T, int N> class PColorVector : public PVector<T, N, PColorVector>
{
};
template <class T, int N> class PSpinMatrix : public PMatrix<T, N, PSpinMatrix>
{
};
template <class T, int N> class PColorMatrix : public PMatrix<T, N, PColorMatrix>
{
};

// Accepts types that have elements: spin and colour vectors, matrices and scalars, and random seeds.
template <class X>
concept Level = requires
{
  typename X::Element;
};

// Whether X is a real or complex number, the innermost level of a site value.
template <class X>
concept Reality = requires
{
  typename X::Number;
};
template <class X>
concept SiteValue = Level<X> || Reality<X>;

// The type of the plain numbers that a site value consists of, such as double.
template <class X> struct WordType
{
  using Type_t = X;
};
template <Level X> struct WordType<X> : WordType<typename X::Element>
{
};
template <Reality X> struct WordType<X>
{
  using Type_t = typename X::Number;
};
template <class X> using Word = typename WordType<X>::Type_t;

// Whether a site value consists of complex numbers.
template <class X> inline constexpr bool isComplex = false;
template <class T> inline constexpr bool isComplex<RComplex<T>> = true;
template <Level X> inline constexpr bool isComplex<X> = isComplex<typename X::Element>;

template <SiteValue S> constexpr int numbers = sizeof(S) / sizeof(Word<S>);
template <SiteValue S> WREN_INLINE Word<S>* numbersOf(S& a) { return reinterpret_cast<Word<S>*>(&a); }
template <SiteValue S> WREN_INLINE const Word<S>* numbersOf(const S& a) { return reinterpret_cast<const Word<S>*>(&a); }

template <SiteValue S> WREN_INLINE void zero_rep(S& a)
{
  for (int i = 0; i < numbers<S>; ++i) numbersOf(a)[i] = Word<S>{};
}

} // namespace Wren
