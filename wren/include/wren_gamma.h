// The sixteen products of the gamma matrices, and how they multiply spin vectors and spin matrices from either side.
#pragma once

#include "wren_operations.h"
#include "wren_util.h"

#include <array>
#include <utility>

namespace Wren {

// A spin matrix with one entry in each row: row s has i^power[s] at column[s].
struct GammaMatrix
{
  int column[4], power[4];

  constexpr GammaMatrix operator*(const GammaMatrix& b) const
  {
    GammaMatrix r{};
    for (int s = 0; s < 4; ++s) {
      r.column[s] = b.column[column[s]];
      r.power[s] = (power[s] + b.power[column[s]]) % 4;
    }
    return r;
  }
};

// The gamma matrices gamma_1 to gamma_4, for x, y, z and t, in a chiral basis: their product is diagonal.
inline constexpr GammaMatrix gammaOfDirection[4] = {
    {{3, 2, 1, 0}, {1, 1, 3, 3}},
    {{3, 2, 1, 0}, {2, 0, 0, 2}},
    {{2, 3, 0, 1}, {1, 3, 3, 1}},
    {{2, 3, 0, 1}, {0, 0, 0, 0}},
};

// The sixteen products of gamma matrices. Bit mu of the index says whether gammaOfDirection[mu] is a factor: 5 is
// gamma_1 gamma_3.
inline constexpr auto gammaMatrices = [] {
  std::array<GammaMatrix, 16> gamma{GammaMatrix{{0, 1, 2, 3}, {0, 0, 0, 0}}};
  for (int mu = 0; mu < 4; ++mu)
    for (int n = 0; n < 1 << mu; ++n) gamma[n + (1 << mu)] = gamma[n] * gammaOfDirection[mu];
  return gamma;
}();

// --- At one site ---

template <SiteValue T> WREN_INLINE T timesPowerOfI(int power, const T& x)
{
  switch (power & 3) {
  case 0:
    return x;
  case 1:
    return timesI(x);
  case 2:
    return -x;
  default:
    return timesMinusI(x);
  }
}

template <class T> WREN_INLINE auto operator*(const GammaMatrix& gamma, const PSpinVector<T, 4>& x)
{
  PSpinVector<T, 4> r;
  for (int s = 0; s < 4; ++s) r.elem(s) = timesPowerOfI(gamma.power[s], x.elem(gamma.column[s]));
  return r;
}
template <class T> WREN_INLINE auto operator*(const GammaMatrix& gamma, const PSpinMatrix<T, 4>& x)
{
  PSpinMatrix<T, 4> r;
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t) r.elem(s, t) = timesPowerOfI(gamma.power[s], x.elem(gamma.column[s], t));
  return r;
}
template <class T> WREN_INLINE auto operator*(const PSpinMatrix<T, 4>& x, const GammaMatrix& gamma)
{
  PSpinMatrix<T, 4> r;
  for (int t = 0; t < 4; ++t)
    for (int s = 0; s < 4; ++s) r.elem(s, gamma.column[t]) = timesPowerOfI(gamma.power[t], x.elem(s, t));
  return r;
}

// Multiply_gamma3_arg(x) and Multiply_arg_gamma3(x): one site value times Gamma(3), from the left and from the right.
#define WREN_GAMMA(n)                                                                                                  \
  template <class T, int N = 4> WREN_INLINE T Multiply_gamma##n##_arg(const T& x) { return gammaMatrices[n] * x; }     \
  template <class T, int N = 4> WREN_INLINE T Multiply_arg_gamma##n(const T& x) { return x * gammaMatrices[n]; }
WREN_GAMMA(0)
WREN_GAMMA(1)
WREN_GAMMA(2)
WREN_GAMMA(3)
WREN_GAMMA(4)
WREN_GAMMA(5)
WREN_GAMMA(6)
WREN_GAMMA(7)
WREN_GAMMA(8)
WREN_GAMMA(9)
WREN_GAMMA(10)
WREN_GAMMA(11)
WREN_GAMMA(12)
WREN_GAMMA(13)
WREN_GAMMA(14)
WREN_GAMMA(15)
#undef WREN_GAMMA

// --- In formulas ---

// A product of gamma matrices in a formula, chosen at run time by its index from 0 to 15.
template <int N> class GammaType
{
public:
  explicit GammaType(int n) : matrix(&gammaMatrices[n & 15])
  {
    if (n < 0 || n > 15) Wren_error_exit("gamma matrix %d does not exist: the index runs from 0 to 15", n);
  }
  const GammaMatrix* matrix;
};

// A product of gamma matrices in a formula, with an index n from 0 to 15 that the compiler knows.
template <int N, int n> struct GammaConst
{
};

inline GammaType<4> Gamma(int n) { return GammaType<4>(n); }

struct OpGammaTypeMultiply
{
  const GammaMatrix* gamma;
  template <class A> WREN_INLINE auto operator()(const A& a) const { return *gamma * a; }
};
struct OpMultiplyGammaType
{
  const GammaMatrix* gamma;
  template <class A> WREN_INLINE auto operator()(const A& a) const { return a * *gamma; }
};
template <int n> struct OpGammaConstMultiply
{
  template <class A> WREN_INLINE auto operator()(const A& a) const { return gammaMatrices[n] * a; }
};

template <Operand A> WREN_INLINE auto operator*(const GammaType<4>& gamma, const A& a)
{
  return apply(OpGammaTypeMultiply{gamma.matrix}, a);
}
template <Operand A> WREN_INLINE auto operator*(const A& a, const GammaType<4>& gamma)
{
  return apply(OpMultiplyGammaType{gamma.matrix}, a);
}
template <int n, Operand A> WREN_INLINE auto operator*(const GammaConst<4, n>&, const A& a)
{
  return apply(OpGammaConstMultiply<n>(), a);
}

// Whether the product (a Gamma) b is computed as a (Gamma b). That is cheaper: trace(adj(p) * Gamma(n) * q), for
// example, becomes an inner product of p and Gamma(n) q.
template <class B, class A>
concept SpinAfterGamma = Operands<A, B> && isNode<A, OpMultiplyGammaType> && !isNode<B, FnAdjoint> && requires
{
  gammaMatrices[0] * std::declval<SiteOf<B>>();
};
template <class A, SpinAfterGamma<A> B> WREN_INLINE auto operator*(const A& a, const B& b)
{
  return below(a) * apply(OpGammaTypeMultiply{a.tree.operation.gamma}, b);
}

template <class A>
concept Product = isNode<A, OpMultiply> || isNode<A, OpAdjMultiply>;
template <class A>
concept ProductTimesGamma = isNode<A, OpMultiplyGammaType> && Product<decltype(below(std::declval<A>()))> && requires
{
  valueAt(std::declval<A>().tree.child.right, 0) * gammaMatrices[0];
};

// The trace of a b Gamma for two matrices a and b. Computed as the trace of a (b Gamma), which needs only the diagonal
// of the product.
template <Operand A>
requires ProductTimesGamma<A> WREN_INLINE auto trace(const A& a)
{
  const auto& product = a.tree.child;
  const UnaryNode right{a.tree.operation, product.right};
  return trace(formula<isLattice<A>>(BinaryNode{product.operation, product.left, right}));
}

} // namespace Wren
