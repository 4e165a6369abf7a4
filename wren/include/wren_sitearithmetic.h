// Arithmetic on site values by one rule: an operation on spin indices calls itself on the colour values under them, and
// that one itself on the numbers.
#pragma once

#include "wren_siteproducts.h"
#include "wren_sitetypes.h"

#include <cmath>

namespace Wren {

// --- Applying f to every element of a vector or matrix ---

template <class F, class T> WREN_INLINE auto each(F f, const PScalar<T>& a) { return scalar(f(a.elem())); }
// The element type of the result is whatever f returns, so that f may turn complex elements into
// real ones, or colour matrices into their traces. The kind C and the length N stay the same.
template <class F, class T, int N, template <class, int> class C> WREN_INLINE auto each(F f, const PVector<T, N, C>& a)
{
  C<decltype(f(a.elem(0))), N> r;
  for (int i = 0; i < N; ++i) r.elem(i) = f(a.elem(i));
  return r;
}
template <class F, class T, int N, template <class, int> class C> WREN_INLINE auto each(F f, const PMatrix<T, N, C>& a)
{
  C<decltype(f(a.elem(0, 0))), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) r.elem(i, j) = f(a.elem(i, j));
  return r;
}
// The forms with two operands need the same shape on both sides. None of them pairs a PScalar with
// a matrix, so operator+ has to sort out that case before it comes here.
template <class F, class A, class B> WREN_INLINE auto each(F f, const PScalar<A>& a, const PScalar<B>& b)
{
  return scalar(f(a.elem(), b.elem()));
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto each(F f, const PVector<A, N, C>& a, const PVector<B, N, C>& b)
{
  C<decltype(f(a.elem(0), b.elem(0))), N> r;
  for (int i = 0; i < N; ++i) r.elem(i) = f(a.elem(i), b.elem(i));
  return r;
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto each(F f, const PMatrix<A, N, C>& a, const PMatrix<B, N, C>& b)
{
  C<decltype(f(a.elem(0, 0), b.elem(0, 0))), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) r.elem(i, j) = f(a.elem(i, j), b.elem(i, j));
  return r;
}

// Calls f(x, y) for the elements x of a and y of b that have the same index, so that it can change a in place.
template <class F, class A, class B> WREN_INLINE void eachPair(F f, PScalar<A>& a, const PScalar<B>& b)
{
  // f gets a.elem() as a reference that it may write to. It returns nothing that is used, unlike
  // in each().
  f(a.elem(), b.elem());
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE void eachPair(F f, PVector<A, N, C>& a, const PVector<B, N, C>& b)
{
  for (int i = 0; i < N; ++i) f(a.elem(i), b.elem(i));
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE void eachPair(F f, PMatrix<A, N, C>& a, const PMatrix<B, N, C>& b)
{
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) f(a.elem(i, j), b.elem(i, j));
}

// Applies f to each real number of a site value. The loop is unrolled, so that temporary values stay in registers.
template <class F, SiteValue S> WREN_INLINE S eachNumber(F f, const S& a)
{
  // The result has the type S of the operand, so what f returns is converted back to the number
  // type of S. An operation that changes the type, such as a comparison, has to go through each()
  // instead.
  S r;
#pragma GCC unroll 24
  for (int i = 0; i < numbers<S>; ++i) numbersOf(r)[i] = f(numbersOf(a)[i]);
  return r;
}
// Both operands share the one type S, so that number i means the same element in a and in b.
// Callers with mixed types have to go level by level.
template <class F, SiteValue S> WREN_INLINE S eachNumber(F f, const S& a, const S& b)
{
  S r;
#pragma GCC unroll 24
  for (int i = 0; i < numbers<S>; ++i) numbersOf(r)[i] = f(numbersOf(a)[i], numbersOf(b)[i]);
  return r;
}

// --- Conversion. A scalar given to a matrix is that multiple of the unit matrix. ---

template <class T, class S> WREN_INLINE void convert(RScalar<T>& to, const RScalar<S>& from) { to = T(from.elem()); }
// A real number becomes a complex one with imaginary part zero. There is no overload here for the
// other direction, since that would drop the imaginary part; real() does so explicitly.
template <class T, class S> WREN_INLINE void convert(RComplex<T>& to, const RScalar<S>& from)
{
  to = {T(from.elem()), T(0)};
}
template <class T, class S> WREN_INLINE void convert(RComplex<T>& to, const RComplex<S>& from)
{
  to = {T(from.real()), T(from.imag())};
}
template <class T> WREN_INLINE void convert(PSeed<T>& to, const PScalar<RScalar<int>>& from)
{
  // The low 24 bits of n are taken first, then the next 12 from n >> 24, which repeats the sign
  // for a negative n. So 16777221, which is 2^24 + 5, gives 5 + (1 << 24), the same number, while
  // -1 gives 0xffffff + (4095 << 24) = 2^36 - 1.
  const int n = from.elem().elem(); // the top limb stays empty, also for negative numbers
  to = PSeed<T>(std::uint64_t(n & 0xffffff) + (std::uint64_t((n >> 24) & 4095) << 24));
}
template <class T> WREN_INLINE void convert(PSeed<T>& to, const PSeed<T>& from) { to = from; }

template <class T, class S> WREN_INLINE void convert(PScalar<T>& to, const PScalar<S>& from)
{
  convert(to.elem(), from.elem());
}
template <class T, class S, int N, template <class, int> class C>
WREN_INLINE void convert(PVector<T, N, C>& to, const PVector<S, N, C>& from)
{
  for (int i = 0; i < N; ++i) convert(to.elem(i), from.elem(i));
}
template <class T, class S, int N, template <class, int> class C>
WREN_INLINE void convert(PMatrix<T, N, C>& to, const PMatrix<S, N, C>& from)
{
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) convert(to.elem(i, j), from.elem(i, j));
}
// Only the diagonal is written after zero_rep, so without that call the other elements would stay
// undefined. For a spin matrix of colour matrices the inner convert does the same again: the
// number 2 ends up on the colour diagonal of each diagonal spin element.
template <class T, class S, int N, template <class, int> class C>
WREN_INLINE void convert(PMatrix<T, N, C>& to, const PScalar<S>& from)
{
  zero_rep(to);
  for (int i = 0; i < N; ++i) convert(to.elem(i, i), from.elem());
}

// --- Sums ---

template <class A, class B> WREN_INLINE auto operator+(const RScalar<A>& a, const RScalar<B>& b)
{
  return RScalar(a.elem() + b.elem());
}
template <class A, class B> WREN_INLINE auto operator+(const RScalar<A>& a, const RComplex<B>& b)
{
  // The imaginary part is cast to the type of the sum, so that both arguments of RComplex agree.
  // With a double and a complex float, the real part is already a double and the imaginary part
  // has to become one.
  return RComplex(a.elem() + b.real(), decltype(a.elem() + b.real())(b.imag()));
}
template <class A, class B> WREN_INLINE auto operator+(const RComplex<A>& a, const RScalar<B>& b) { return b + a; }
template <class A, class B> WREN_INLINE auto operator+(const RComplex<A>& a, const RComplex<B>& b)
{
  return RComplex(a.real() + b.real(), a.imag() + b.imag());
}

// This operator and addToDiagonal call each other, one level of indices further in each time, so
// one of them has to be declared ahead.
template <Level A, Level B> WREN_INLINE auto operator+(const A& a, const B& b);

// Adds a times the unit matrix to b. The elements off the diagonal are only converted, since the
// sum may need a wider element type than b has, for instance complex instead of real. With a = 2,
// b(0,0) = 5 and b(0,1) = 3 the result has 7 and 3 there.
template <class A, class B, int N, template <class, int> class C>
WREN_INLINE auto addToDiagonal(const PScalar<A>& a, const PMatrix<B, N, C>& b)
{
  C<decltype(a.elem() + b.elem(0, 0)), N> r;
  convert(r, b);
  for (int i = 0; i < N; ++i) r.elem(i, i) = a.elem() + b.elem(i, i);
  return r;
}

// Equal types have equal layout and are added as one run of numbers. Otherwise a scalar next to a
// matrix counts as a multiple of the unit matrix, on either side. What remains has the same shape
// at this level but differs further in or in precision, and is added element by element. A scalar
// and a vector fit no branch and do not compile.
template <Level A, Level B> WREN_INLINE auto operator+(const A& a, const B& b)
{
  if constexpr (std::is_same_v<A, B>)
    return eachNumber([](auto x, auto y) { return x + y; }, a, b);
  else if constexpr (requires { addToDiagonal(a, b); })
    return addToDiagonal(a, b);
  else if constexpr (requires { addToDiagonal(b, a); })
    return addToDiagonal(b, a);
  else
    return each([](const auto& x, const auto& y) { return x + y; }, a, b);
}
template <SiteValue A> WREN_INLINE A operator-(const A& a)
{
  return eachNumber([](auto x) { return -x; }, a);
}
// With different types the difference becomes a sum, so that the rules of operator+ hold here too:
// 2 - m subtracts m from twice the unit matrix.
template <SiteValue A, SiteValue B> WREN_INLINE auto operator-(const A& a, const B& b)
{
  if constexpr (std::is_same_v<A, B>)
    return eachNumber([](auto x, auto y) { return x - y; }, a, b);
  else
    return a + (-b);
}

// --- Products and quotients ---

template <Level A, Level B> WREN_INLINE auto operator*(const A& a, const B& b)
{
  return Multiply<false, false>()(a, b);
}
// Equals adj(a) * b, but Multiply swaps the indices of a and conjugates its numbers while it
// multiplies, so that no adjoint matrix is formed first. The next two functions do this for b and
// for both factors.
template <Level A, Level B> WREN_INLINE auto adjMultiply(const A& a, const B& b)
{
  return Multiply<true, false>()(a, b);
}
template <Level A, Level B> WREN_INLINE auto multiplyAdj(const A& a, const B& b)
{
  return Multiply<false, true>()(a, b);
}
template <Level A, Level B> WREN_INLINE auto adjMultiplyAdj(const A& a, const B& b)
{
  return Multiply<true, true>()(a, b);
}

template <class A, class B> WREN_INLINE auto operator/(const RScalar<A>& a, const RScalar<B>& b)
{
  return RScalar(a.elem() / b.elem());
}
template <class A, class B> WREN_INLINE auto operator/(const RComplex<A>& a, const RScalar<B>& b)
{
  // One division and two multiplications replace two divisions. The last bit may therefore differ
  // from dividing each part.
  return (A(1) / b.elem()) * a;
}
template <class A, class B> WREN_INLINE auto operator/(const RScalar<A>& a, const RComplex<B>& b)
{
  // Uses 1 / b = conj(b) / |b|^2. For 1 / (3 + 4i) the factor is 1 / 25, which gives 0.12 - 0.16i.
  return (a.elem() / (b.real() * b.real() + b.imag() * b.imag())) * conj(b);
}
template <class A, class B> WREN_INLINE auto operator/(const RComplex<A>& a, const RComplex<B>& b)
{
  // Multiplies by the inverse from the operator above: (1 + 2i) / (3 + 4i) = (1 + 2i)(0.12 -
  // 0.16i) = 0.44 + 0.08i.
  return a * (RScalar(B(1)) / b);
}
// Both operands have to agree in T: a float times an RComplex<double> does not match this
// overload.
template <class T> WREN_INLINE auto operator*(T a, const RComplex<T>& b) { return RScalar(a) * b; }
template <Level A, class B> WREN_INLINE auto operator/(const A& a, const PScalar<B>& b)
{
  // each() takes one level off a and b.elem() takes one off the divisor, so both reach the numbers
  // together. The divisor therefore has to be a scalar at each level.
  return each([&b](const auto& x) { return x / b.elem(); }, a);
}

// --- Scalars: operations on plain numbers, carried down to real, integer and Boolean values ---

template <class F> struct OnNumbers
{
  F f;
  // The recursion ends here: f sees plain numbers, and the result takes the type f returns, such
  // as bool for a comparison.
  template <class... A> WREN_INLINE auto operator()(const RScalar<A>&... a) const { return RScalar(f(a.elem()...)); }
  // Passes itself on as the function for the next level. It works for one or two operands, as
  // each() does.
  template <Level... A> WREN_INLINE auto operator()(const A&... a) const { return each(*this, a...); }
};
template <class F> OnNumbers(F) -> OnNumbers<F>;

// --- Complex parts ---

template <class F> struct OnComplex
{
  F f;
  // Stops one step earlier than OnNumbers: f gets the whole real or complex number, since it needs
  // both parts at once.
  template <Reality A> WREN_INLINE auto operator()(const A& a) const { return f(a); }
  template <Level A> WREN_INLINE auto operator()(const A& a) const { return each(*this, a); }
};
template <class F> OnComplex(F) -> OnComplex<F>;

template <class T> WREN_INLINE RScalar<T> real(const RScalar<T>& a) { return a; }
template <class T> WREN_INLINE RScalar<T> real(const RComplex<T>& a) { return a.real(); }
// A real number has an imaginary part of type T as well, so formulas need not tell real from
// complex fields.
template <class T> WREN_INLINE RScalar<T> imag(const RScalar<T>&) { return T(0); }
template <class T> WREN_INLINE RScalar<T> imag(const RComplex<T>& a) { return a.imag(); }
// A swap and a change of sign instead of a complex product: i(3 + 4i) = -4 + 3i.
template <class T> WREN_INLINE RComplex<T> timesI(const RComplex<T>& a) { return {-a.imag(), a.real()}; }
template <class T> WREN_INLINE RComplex<T> timesMinusI(const RComplex<T>& a) { return {a.imag(), -a.real()}; }
template <class T> WREN_INLINE RComplex<T> cmplx(const RScalar<T>& a, const RScalar<T>& b)
{
  return {a.elem(), b.elem()};
}

// Inside the lambda x is a single real or complex number, so f(x) picks the overload for numbers
// and not this template again. An f without an overload for RScalar, such as timesI, works on
// complex values only.
#define WREN_ON_COMPLEX(f)                                                                                             \
  template <Level A> WREN_INLINE auto f(const A& a)                                                                    \
  {                                                                                                                    \
    return OnComplex([](const auto& x) { return f(x); })(a);                                                           \
  }
WREN_ON_COMPLEX(real)
WREN_ON_COMPLEX(imag)
WREN_ON_COMPLEX(conj)
WREN_ON_COMPLEX(timesI)
WREN_ON_COMPLEX(timesMinusI)
#undef WREN_ON_COMPLEX
template <Level A, Level B> WREN_INLINE auto cmplx(const A& a, const B& b)
{
  return each([](const auto& x, const auto& y) { return cmplx(x, y); }, a, b);
}

// --- Transposition and traces, at the outermost level; f goes on with the elements ---

template <class F, class T> WREN_INLINE auto transposeWith(F f, const PScalar<T>& a) { return scalar(f(a.elem())); }
template <class F, class T, int N, template <class, int> class C>
WREN_INLINE auto transposeWith(F f, const PMatrix<T, N, C>& a)
{
  C<decltype(f(a.elem(0, 0))), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) r.elem(i, j) = f(a.elem(j, i));
  return r;
}
// Acts on the outermost level of whatever it is given. On a whole site value that is spin;
// transpose() below also hands it the colour values, and then it transposes colour.
template <Level A> WREN_INLINE auto transposeSpin(const A& a)
{
  return transposeWith([](const auto& x) { return x; }, a);
}
template <Level A> WREN_INLINE auto transpose(const A& a)
{
  return transposeWith([](const auto& x) { return transposeSpin(x); }, a);
}
// transpose() swaps the indices of both levels and conj() then conjugates the numbers without
// moving them.
template <Level A> WREN_INLINE auto adj(const A& a) { return conj(transpose(a)); }

// A PScalar counts as a matrix of one element, so its trace is the value itself and not N times
// it.
template <class F, class T> WREN_INLINE auto traceWith(F f, const PScalar<T>& a) { return scalar(f(a.elem())); }
template <class F, class T, int N, template <class, int> class C>
WREN_INLINE auto traceWith(F f, const PMatrix<T, N, C>& a)
{
  // Starting from the first diagonal element fixes the type of the sum and needs no zero. The
  // result is wrapped by scalar() so that the level stays in place, without indices.
  auto sum = f(a.elem(0, 0));
  for (int i = 1; i < N; ++i) sum = sum + f(a.elem(i, i));
  return scalar(sum);
}
template <Level A> WREN_INLINE auto traceSpin(const A& a)
{
  return traceWith([](const auto& x) { return x; }, a);
}
template <Level A> WREN_INLINE auto traceColor(const A& a)
{
  // each() keeps the spin indices, and traceSpin, given a colour value, sums over its colour
  // diagonal.
  return each([](const auto& x) { return traceSpin(x); }, a);
}
template <Level A> WREN_INLINE auto trace(const A& a)
{
  return traceWith([](const auto& x) { return traceSpin(x); }, a);
}
template <Level A> WREN_INLINE auto realTrace(const A& a)
{
  // The real part is taken before the sums, so the imaginary parts are never added up.
  return traceWith([](const auto& x) { return traceWith([](const auto& z) { return real(z); }, x); }, a);
}

// --- Outer products ---

template <class A, class B, int N>
WREN_INLINE auto outerProduct(const PVector<A, N, PColorVector>& a, const PVector<B, N, PColorVector>& b)
{
  // Element (i, j) is a(i) conj(b(j)): the second factor is conjugated, so exchanging a and b
  // gives the adjoint matrix.
  PColorMatrix<decltype(a.elem(0) * conj(b.elem(0))), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) r.elem(i, j) = a.elem(i) * conj(b.elem(j));
  return r;
}
template <class A, class B> WREN_INLINE auto outerProduct(const PScalar<A>& a, const PScalar<B>& b)
{
  // A PScalar can stand for the spin or the colour level. If numbers lie directly under it they
  // are multiplied here, otherwise the outer product of the colour values is formed.
  if constexpr (Reality<A>)
    return scalar(a.elem() * conj(b.elem()));
  else
    return scalar(outerProduct(a.elem(), b.elem()));
}
template <class A, class B, int N>
WREN_INLINE auto outerProduct(const PVector<A, N, PSpinVector>& a, const PVector<B, N, PSpinVector>& b)
{
  PSpinMatrix<decltype(outerProduct(a.elem(0), b.elem(0))), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) r.elem(i, j) = outerProduct(a.elem(i), b.elem(j));
  return r;
}
// Forms the N diagonal spin elements alone, instead of the N * N of the full outer product, and
// adds up their colour matrices.
template <class A, class B, int N>
WREN_INLINE auto traceSpinOuterProduct(const PVector<A, N, PSpinVector>& a, const PVector<B, N, PSpinVector>& b)
{
  auto sum = outerProduct(a.elem(0), b.elem(0));
  for (int s = 1; s < N; ++s) sum = sum + outerProduct(a.elem(s), b.elem(s));
  return scalar(sum);
}
template <class A, class B> WREN_INLINE auto traceSpinOuterProduct(const PScalar<A>& a, const PScalar<B>& b)
{
  return outerProduct(a, b);
}

// --- Seeds: 47-bit numbers ---

template <class T, class N> WREN_INLINE auto leftShift(const PScalar<PSeed<T>>& a, const N& n)
{
  // The shift acts on the value as one number, so that bits pass from one limb into the next. The
  // count is the first number of n.
  return scalar(PSeed<T>(a.elem().value() << numbersOf(n)[0]));
}
template <class A, class N> WREN_INLINE auto leftShift(const A& a, const N& n)
{
  return OnNumbers{[](auto x, auto y) { return x << y; }}(a, n);
}
template <class T> WREN_INLINE auto bitwiseOr(const PScalar<PSeed<T>>& a, const PScalar<PScalar<RScalar<int>>>& b)
{
  PScalar<PSeed<T>> bits;
  // The integer is first spread over the limbs by convert, so a negative one also sets bits above
  // its own 32: -1 sets the lowest 36.
  convert(bits, b);
  return scalar(PSeed<T>(a.elem().value() | bits.elem().value()));
}
template <class A, class B> WREN_INLINE auto bitwiseOr(const A& a, const B& b)
{
  // The cast restores the type of the first operand, since x | y of two Boolean values is an int
  // in C++.
  return OnNumbers{[](auto x, auto y) { return decltype(x)(x | y); }}(a, b);
}
template <class T> WREN_INLINE auto equal(const PScalar<PSeed<T>>& a, const PScalar<PSeed<T>>& b)
{
  // Two seeds give a single Boolean, true if all four limbs agree. The general version below gives
  // one for each element instead.
  bool same = true;
  for (int i = 0; i < 4; ++i) same &= a.elem().elem(i).elem() == b.elem().elem(i).elem();
  return scalar(scalar(RScalar(same)));
}
template <class A, class B> WREN_INLINE auto equal(const A& a, const B& b)
{
  return OnNumbers{[](auto x, auto y) { return x == y; }}(a, b);
}

} // namespace Wren
