// Quarks joined by the antisymmetric colour tensor: three into a number, two into a diquark.
#pragma once

#include "wren_types.h"

namespace Wren {

// --- At one site ---

// Calls term(sign, k, m, l, n) for the four non-zero terms of epsilon(i, m, n) epsilon(j, k, l) a(k, m) b(l, n). Their
// sum is the colour element (i, j) of the diquark of two quarks with colour matrices a and b.
template <class F> WREN_INLINE void diquarkTerms(int i, int j, F term)
{
  const int i1 = (i + 1) % 3, i2 = (i + 2) % 3, j1 = (j + 1) % 3, j2 = (j + 2) % 3;
  term(1, j1, i1, j2, i2);
  term(1, j2, i2, j1, i1);
  term(-1, j1, i2, j2, i1);
  term(-1, j2, i1, j1, i2);
}

template <class T> WREN_INLINE auto quarkContractXX(const PColorMatrix<T, 3>& a, const PColorMatrix<T, 3>& b)
{
  PColorMatrix<T, 3> r;
  zero_rep(r);
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j)
      diquarkTerms(i, j, [&](int sign, int k, int m, int l, int n) {
        const auto product = a.elem(k, m) * b.elem(l, n);
        r.elem(i, j) = sign > 0 ? r.elem(i, j) + product : r.elem(i, j) - product;
      });
  return r;
}

using PropagatorSite = PropagatorOf<double>;

// Joins two quark propagators to a diquark: colours by epsilon tensors, spins by a sum over two of the indices in
// a(1, 2) b(3, 4). The name says which two: quarkContract14 is sum_k a(k, i) b(j, k) in row i and column j.
PropagatorSite quarkContract12(const PropagatorSite& a, const PropagatorSite& b);
PropagatorSite quarkContract13(const PropagatorSite& a, const PropagatorSite& b);
PropagatorSite quarkContract14(const PropagatorSite& a, const PropagatorSite& b);
PropagatorSite quarkContract24(const PropagatorSite& a, const PropagatorSite& b);

// Joins three quarks to a colour singlet, epsilon(i, j, k) a(i) b(j) c(k). If a, b and c are colour matrices, one
// epsilon contracts their rows and another their columns.
template <class T>
WREN_INLINE auto colorContract(const PColorVector<T, 3>& a, const PColorVector<T, 3>& b, const PColorVector<T, 3>& c)
{
  const auto minor = [&](int i, int j) { return a.elem(i) * b.elem(j) - a.elem(j) * b.elem(i); };
  return scalar(minor(0, 1) * c.elem(2) + minor(1, 2) * c.elem(0) + minor(2, 0) * c.elem(1));
}
template <class T>
WREN_INLINE auto colorContract(const PColorMatrix<T, 3>& a, const PColorMatrix<T, 3>& b, const PColorMatrix<T, 3>& c)
{
  return TraceColorOfProduct()(quarkContractXX(a, b), c);
}

// --- In formulas ---

struct FnColorContract
{
  template <class T> WREN_INLINE auto operator()(const PScalar<T>& a, const PScalar<T>& b, const PScalar<T>& c) const
  {
    return scalar(colorContract(a.elem(), b.elem(), c.elem()));
  }
};
struct FnQuarkContractXX
{
  template <class T> WREN_INLINE auto operator()(const PScalar<T>& a, const PScalar<T>& b) const
  {
    return scalar(quarkContractXX(a.elem(), b.elem()));
  }
};

template <Operand A, Operand B, Operand C> WREN_INLINE auto colorContract(const A& a, const B& b, const C& c)
{
  constexpr bool lattice = isLattice<A> || isLattice<B> || isLattice<C>;
  return formula<lattice>(TrinaryNode{FnColorContract(), leafBeside<B>(a), leafBeside<C>(b), leafBeside<A>(c)});
}
template <Operand A, Operand B> WREN_INLINE auto quarkContractXX(const A& a, const B& b)
{
  return apply(FnQuarkContractXX(), a, b);
}

#define WREN_QUARK_CONTRACTION(indices)                                                                                \
  struct FnQuarkContract##indices                                                                                      \
  {                                                                                                                    \
    WREN_INLINE PropagatorSite operator()(const PropagatorSite& a, const PropagatorSite& b) const                      \
    {                                                                                                                  \
      return quarkContract##indices(a, b);                                                                             \
    }                                                                                                                  \
  };                                                                                                                   \
  template <Operand A, Operand B> WREN_INLINE auto quarkContract##indices(const A& a, const B& b)                      \
  {                                                                                                                    \
    return apply(FnQuarkContract##indices(), a, b);                                                                    \
  }
WREN_QUARK_CONTRACTION(12)
WREN_QUARK_CONTRACTION(13)
WREN_QUARK_CONTRACTION(14)
WREN_QUARK_CONTRACTION(24)
#undef WREN_QUARK_CONTRACTION

} // namespace Wren
