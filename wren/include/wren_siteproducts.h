// Products of site values: with adjoints taken inside, with traces that form the diagonal only, and inner products.
#pragma once

#include "wren_lanes.h"
#include "wren_sitetypes.h"

namespace Wren {

// --- Real and complex numbers ---

template <class T> WREN_INLINE RScalar<T> conj(const RScalar<T>& a) { return a; }
template <class T> WREN_INLINE RComplex<T> conj(const RComplex<T>& a) { return {a.real(), -a.imag()}; }

template <class A, class B> WREN_INLINE auto operator*(const RScalar<A>& a, const RScalar<B>& b)
{
  return RScalar(a.elem() * b.elem());
}
template <class A, class B> WREN_INLINE auto operator*(const RScalar<A>& a, const RComplex<B>& b)
{
  return RComplex(a.elem() * b.real(), a.elem() * b.imag());
}
template <class A, class B> WREN_INLINE auto operator*(const RComplex<A>& a, const RScalar<B>& b) { return b * a; }
template <class A, class B> WREN_INLINE auto operator*(const RComplex<A>& a, const RComplex<B>& b)
{
  return RComplex(a.real() * b.real() - a.imag() * b.imag(), a.real() * b.imag() + a.imag() * b.real());
}

// --- The product a b, with the adjoint of either factor if wanted ---

template <bool adjA, bool adjB> struct Multiply
{
  template <Reality A, Reality B> WREN_INLINE auto operator()(const A& a, const B& b) const
  {
    if constexpr (adjA && adjB)
      return conj(a) * conj(b);
    else if constexpr (adjA)
      return conj(a) * b;
    else if constexpr (adjB)
      return a * conj(b);
    else
      return a * b;
  }

  template <class T> WREN_INLINE auto operator()(const PSeed<T>& a, const PSeed<T>& b) const
  {
    return PSeed<T>(a.value() * b.value());
  }

  template <class A, class B> WREN_INLINE auto operator()(const PScalar<A>& a, const PScalar<B>& b) const
  {
    return scalar((*this)(a.elem(), b.elem()));
  }
  template <class A, class B, int N, template <class, int> class C>
  WREN_INLINE auto operator()(const PScalar<A>& a, const PVector<B, N, C>& b) const
  {
    C<decltype((*this)(a.elem(), b.elem(0))), N> r;
    for (int i = 0; i < N; ++i) r.elem(i) = (*this)(a.elem(), b.elem(i));
    return r;
  }
  template <class A, class B, int N, template <class, int> class C>
  WREN_INLINE auto operator()(const PVector<A, N, C>& a, const PScalar<B>& b) const
  {
    C<decltype((*this)(a.elem(0), b.elem())), N> r;
    for (int i = 0; i < N; ++i) r.elem(i) = (*this)(a.elem(i), b.elem());
    return r;
  }
  template <class A, class B, int N, template <class, int> class C>
  WREN_INLINE auto operator()(const PScalar<A>& a, const PMatrix<B, N, C>& b) const
  {
    C<decltype((*this)(a.elem(), b.elem(0, 0))), N> r;
    for (int i = 0; i < N; ++i)
      for (int j = 0; j < N; ++j) r.elem(i, j) = (*this)(a.elem(), adjB ? b.elem(j, i) : b.elem(i, j));
    return r;
  }
  template <class A, class B, int N, template <class, int> class C>
  WREN_INLINE auto operator()(const PMatrix<A, N, C>& a, const PScalar<B>& b) const
  {
    C<decltype((*this)(a.elem(0, 0), b.elem())), N> r;
    for (int i = 0; i < N; ++i)
      for (int j = 0; j < N; ++j) r.elem(i, j) = (*this)(adjA ? a.elem(j, i) : a.elem(i, j), b.elem());
    return r;
  }

  template <class A, class B, int N, template <class, int> class M, template <class, int> class V>
  WREN_INLINE auto operator()(const PMatrix<A, N, M>& a, const PVector<B, N, V>& b) const
  {
    V<decltype((*this)(a.elem(0, 0), b.elem(0))), N> r;
    for (int i = 0; i < N; ++i) {
      r.elem(i) = (*this)(adjA ? a.elem(0, i) : a.elem(i, 0), b.elem(0));
      for (int k = 1; k < N; ++k) r.elem(i) = r.elem(i) + (*this)(adjA ? a.elem(k, i) : a.elem(i, k), b.elem(k));
    }
    return r;
  }
  template <class A, class B, int N, template <class, int> class C>
  WREN_INLINE auto operator()(const PMatrix<A, N, C>& a, const PMatrix<B, N, C>& b) const
  {
    const auto term = [&](int i, int k, int j) {
      return (*this)(adjA ? a.elem(k, i) : a.elem(i, k), adjB ? b.elem(j, k) : b.elem(k, j));
    };
    C<decltype(term(0, 0, 0)), N> r;
    for (int i = 0; i < N; ++i)
      for (int j = 0; j < N; ++j) {
        r.elem(i, j) = term(i, 0, j);
        for (int k = 1; k < N; ++k) r.elem(i, j) = r.elem(i, j) + term(i, k, j);
      }
    return r;
  }

  // Colour matrices in double precision. Their products are sums of whole rows, or of columns for a colour vector, in
  // vector registers.
  using ColorMatrix3 = PMatrix<RComplex<double>, 3, PColorMatrix>;
  using ColorVector3 = PVector<RComplex<double>, 3, PColorVector>;

  WREN_INLINE PColorMatrix<RComplex<double>, 3> operator()(const ColorMatrix3& a, const ColorMatrix3& b) const
  {
    const auto row = [&b](int k) { return adjB ? conj(column(b, k)) : ColorRow(&b.elem(k, 0)); };
    PColorMatrix<RComplex<double>, 3> r;
    for (int i = 0; i < 3; ++i) {
      ColorRowSum sum(adjA ? a.elem(0, i) : a.elem(i, 0), row(0));
      for (int k = 1; k < 3; ++k) sum.add(adjA ? a.elem(k, i) : a.elem(i, k), row(k));
      (adjA ? sum.valueOfConj() : sum.value()).store(&r.elem(i, 0));
    }
    return r;
  }
  // The product of two propagators, spin matrices of colour matrices. The sums over spin and colour stay in registers.
  template <int N, template <class, int> class C>
  WREN_INLINE auto operator()(const PMatrix<PColorMatrix<RComplex<double>, 3>, N, C>& a,
                              const PMatrix<PColorMatrix<RComplex<double>, 3>, N, C>& b) const
  {
    C<PColorMatrix<RComplex<double>, 3>, N> r;
    for (int j = 0; j < N; ++j) {
      ColorRow row[N][3];
      for (int k = 0; k < N; ++k)
        for (int c = 0; c < 3; ++c)
          row[k][c] = adjB ? conj(column(b.elem(j, k), c)) : ColorRow(&b.elem(k, j).elem(c, 0));
      for (int i = 0; i < N; ++i)
        for (int c = 0; c < 3; ++c) {
          const auto term = [&](int k, int d) -> auto&
          {
            return adjA ? a.elem(k, i).elem(d, c) : a.elem(i, k).elem(c, d);
          };
          ColorRowSum sum(term(0, 0), row[0][0]);
          for (int kd = 1; kd < 3 * N; ++kd) sum.add(term(kd / 3, kd % 3), row[kd / 3][kd % 3]);
          (adjA ? sum.valueOfConj() : sum.value()).store(&r.elem(i, j).elem(c, 0));
        }
    }
    return r;
  }
  WREN_INLINE PColorVector<RComplex<double>, 3> operator()(const ColorMatrix3& a, const ColorVector3& b) const
  {
    const auto columnOf = [&a](int k) { return adjA ? conj(ColorRow(&a.elem(k, 0))) : column(a, k); };
    ColorRowSum sum(b.elem(0), columnOf(0));
    for (int k = 1; k < 3; ++k) sum.add(b.elem(k), columnOf(k));
    PColorVector<RComplex<double>, 3> r;
    sum.value().store(&r.elem(0));
    return r;
  }

private:
  static WREN_INLINE ColorRow column(const ColorMatrix3& a, int k)
  {
    return {a.elem(0, k), a.elem(1, k), a.elem(2, k)};
  }
};

// --- Traces of products: the diagonal alone is formed ---

// The trace of a b, for two spin matrices or two colour matrices. f(x, y) multiplies an element of a with one of b; for
// spin matrices it may also take the colour trace of that product.
template <class F, class A, class B> WREN_INLINE auto traceOfProduct(F f, const PScalar<A>& a, const PScalar<B>& b)
{
  return scalar(f(a.elem(), b.elem()));
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto traceOfProduct(F f, const PScalar<A>& a, const PMatrix<B, N, C>& b)
{
  auto sum = f(a.elem(), b.elem(0, 0));
  for (int i = 1; i < N; ++i) sum = sum + f(a.elem(), b.elem(i, i));
  return scalar(sum);
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto traceOfProduct(F f, const PMatrix<A, N, C>& a, const PScalar<B>& b)
{
  auto sum = f(a.elem(0, 0), b.elem());
  for (int i = 1; i < N; ++i) sum = sum + f(a.elem(i, i), b.elem());
  return scalar(sum);
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto traceOfProduct(F f, const PMatrix<A, N, C>& a, const PMatrix<B, N, C>& b)
{
  auto sum = f(a.elem(0, 0), b.elem(0, 0));
  for (int ij = 1; ij < N * N; ++ij) sum = sum + f(a.elem(ij / N, ij % N), b.elem(ij % N, ij / N));
  return scalar(sum);
}

// The product a b of two spin matrices. f(x, y) multiplies an element of a with one of b, and may also take the colour
// trace of that product.
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto productWith(F f, const PMatrix<A, N, C>& a, const PMatrix<B, N, C>& b)
{
  C<decltype(f(a.elem(0, 0), b.elem(0, 0))), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) {
      r.elem(i, j) = f(a.elem(i, 0), b.elem(0, j));
      for (int k = 1; k < N; ++k) r.elem(i, j) = r.elem(i, j) + f(a.elem(i, k), b.elem(k, j));
    }
  return r;
}
template <class F, class A, class B> WREN_INLINE auto productWith(F f, const PScalar<A>& a, const PScalar<B>& b)
{
  return scalar(f(a.elem(), b.elem()));
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto productWith(F f, const PScalar<A>& a, const PMatrix<B, N, C>& b)
{
  C<decltype(f(a.elem(), b.elem(0, 0))), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) r.elem(i, j) = f(a.elem(), b.elem(i, j));
  return r;
}
template <class F, class A, class B, int N, template <class, int> class C>
WREN_INLINE auto productWith(F f, const PMatrix<A, N, C>& a, const PScalar<B>& b)
{
  C<decltype(f(a.elem(0, 0), b.elem())), N> r;
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < N; ++j) r.elem(i, j) = f(a.elem(i, j), b.elem());
  return r;
}

struct TraceColorOfProduct // for two elements of a spin matrix
{
  WREN_INLINE auto operator()(const auto& a, const auto& b) const
  {
    return traceOfProduct(Multiply<false, false>(), a, b);
  }
};

template <Level A, Level B> WREN_INLINE auto traceMultiply(const A& a, const B& b)
{
  return traceOfProduct(TraceColorOfProduct(), a, b);
}
template <Level A, Level B> WREN_INLINE auto traceColorMultiply(const A& a, const B& b)
{
  return productWith(TraceColorOfProduct(), a, b);
}
template <Level A, Level B> WREN_INLINE auto traceSpinMultiply(const A& a, const B& b)
{
  return traceOfProduct(Multiply<false, false>(), a, b);
}

// --- Inner products: sums over all numbers of a site, in several chains so that no addition waits for the last ---

// Adds up n terms in blocks: term(i, c) returns term c of the block that starts at i. `alternating` negates odd terms.
template <int n, bool alternating = false, class F> WREN_INLINE auto sumOfTerms(F term)
{
  constexpr int chains = n >= 96 ? 16 : n >= 16 ? 8 : 2;
  decltype(term(0, 0)) chain[chains] = {};
  for (int i = 0; i + chains <= n; i += chains) // even, so that the compiler knows from c which terms are odd
    for (int c = 0; c < chains; ++c) chain[c] += term(i, c);
  for (int c = 0; c < n % chains; ++c) chain[c] += term(n / chains * chains, c);
  for (int half = chains / 2; half > 1; half /= 2)
    for (int c = 0; c < half; ++c) chain[c] += chain[c + half];
  return alternating ? chain[0] - chain[1] : chain[0] + chain[1];
}

template <class T> using RealSite = PScalar<PScalar<RScalar<T>>>;
template <class T> using ComplexSite = PScalar<PScalar<RComplex<T>>>;

template <SiteValue S> WREN_INLINE auto localInnerProductReal(const S& a, const S& b)
{
  const auto *x = numbersOf(a), *y = numbersOf(b);
  return RealSite<Word<S>>(scalar(RScalar(sumOfTerms<numbers<S>>([=](int i, int c) { return x[i + c] * y[i + c]; }))));
}
template <SiteValue S> WREN_INLINE auto localNorm2(const S& a) { return localInnerProductReal(a, a); }
template <SiteValue S> WREN_INLINE auto localInnerProduct(const S& a, const S& b)
{
  const auto *x = numbersOf(a), *y = numbersOf(b);
  const auto re = sumOfTerms<numbers<S>>([=](int i, int c) { return x[i + c] * y[i + c]; });
  Word<S> im{};
  if constexpr (isComplex<S>)
    im = sumOfTerms<numbers<S>, true>([=](int i, int c) { return x[i + c] * y[i + (c ^ 1)]; });
  return ComplexSite<Word<S>>(scalar(RComplex(re, im)));
}

} // namespace Wren
