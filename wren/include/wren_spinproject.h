// (1 + gamma) psi and (1 - gamma) psi through two of the four spin components, and the two chiral halves of a field.
#pragma once

#include "wren_gamma.h"

namespace Wren {

// --- At one site ---

// The upper two spin components of (1 + sign gamma_mu) x. The lower two are multiples of them, which spinReconstruct
// restores.
template <int mu, int sign, class T> WREN_INLINE auto spinProject(const PSpinVector<T, 4>& x)
{
  constexpr const GammaMatrix& gamma = gammaOfDirection[mu];
  PSpinVector<T, 2> h;
  // Each row of gamma_mu has one nonzero element, a power of i in column gamma.column[s]. The term
  // 1 - sign adds 0 or 2 to the exponent, and i^2 = -1 supplies the minus sign of 1 - gamma_mu.
  // With gamma.power[s] = 1, sign 1 gives i^1 = i, and sign -1 gives i^3 = -i.
  for (int s = 0; s < 2; ++s) h.elem(s) = x.elem(s) + timesPowerOfI(gamma.power[s] + 1 - sign, x.elem(gamma.column[s]));
  return h;
}
// Rebuilds all four spin components from the two that spinProject<mu, sign> made; mu and sign must
// be the same in both calls. Since gamma_mu squares to one, gamma_mu times the projected spinor is
// sign times that spinor, so each lower component is an upper one times a power of i.
template <int mu, int sign, class T> WREN_INLINE auto spinReconstruct(const PSpinVector<T, 2>& h)
{
  constexpr const GammaMatrix& gamma = gammaOfDirection[mu];
  PSpinVector<T, 4> x;
  for (int s = 0; s < 2; ++s) x.elem(s) = h.elem(s);
  // Here gamma.column[s] has to be 0 or 1, because h has no other components: gamma_mu must couple
  // the lower two only to the upper two.
  for (int s = 2; s < 4; ++s) x.elem(s) = timesPowerOfI(gamma.power[s] + 1 - sign, h.elem(gamma.column[s]));
  return x;
}

// Keeps the two spin components whose chirality has the given sign, and sets the other two to zero.
template <int sign, class T> WREN_INLINE auto chiralProject(const PSpinVector<T, 4>& x)
{
  PSpinVector<T, 4> r;
  // r starts uninitialised, so the dropped components have to be zeroed explicitly. Sign 1 keeps
  // components 0 and 1, sign -1 keeps 2 and 3.
  for (int s = 0; s < 4; ++s)
    if ((sign > 0) == (s < 2))
      r.elem(s) = x.elem(s);
    else
      zero_rep(r.elem(s));
  return r;
}
// Projects from the left: the sign selects rows s, and a kept row retains all four columns t.
template <int sign, class T> WREN_INLINE auto chiralProject(const PSpinMatrix<T, 4>& x)
{
  PSpinMatrix<T, 4> r;
  for (int s = 0; s < 4; ++s)
    for (int t = 0; t < 4; ++t)
      if ((sign > 0) == (s < 2))
        r.elem(s, t) = x.elem(s, t);
      else
        zero_rep(r.elem(s, t));
  return r;
}

// --- In formulas ---

template <int mu, int sign> struct FnSpinProject
{
  template <class A> WREN_INLINE auto operator()(const A& a) const { return spinProject<mu, sign>(a); }
};
template <int mu, int sign> struct FnSpinReconstruct
{
  template <class A> WREN_INLINE auto operator()(const A& a) const { return spinReconstruct<mu, sign>(a); }
};
// The sign is part of the type, so the updateSite overloads below can recognise a projection in a
// formula at compile time.
template <int sign> struct FnChiralProject
{
  template <class A> WREN_INLINE auto operator()(const A& a) const { return chiralProject<sign>(a); }
};
using FnChiralProjectPlus = FnChiralProject<1>;
using FnChiralProjectMinus = FnChiralProject<-1>;

template <Operand A> WREN_INLINE auto chiralProjectPlus(const A& a) { return apply(FnChiralProjectPlus(), a); }
template <Operand A> WREN_INLINE auto chiralProjectMinus(const A& a) { return apply(FnChiralProjectMinus(), a); }

// Whether the operation Op is += or -=.
template <class Op>
concept Accumulation = std::is_same_v<Op, OpAddAssign> || std::is_same_v<Op, OpSubtractAssign>;

// Returns just the two components that chiralProject<sign> would keep, without the zeros: 0 and 1
// for sign 1, 2 and 3 for sign -1.
template <int sign, class T> WREN_INLINE PSpinVector<T, 2> halfOf(const PSpinVector<T, 4>& x)
{
  PSpinVector<T, 2> h;
  for (int s = 0; s < 2; ++s) h.elem(s) = x.elem(sign > 0 ? s : s + 2);
  return h;
}
// Restricted to += and -= because these leave a component unchanged where the projection is zero.
// A plain assignment would have to clear the other two components as well.
template <int sign, class T, Accumulation Op>
WREN_INLINE void updateHalf(PSpinVector<T, 4>& site, const Op& operation, const PSpinVector<T, 2>& x)
{
  // The operation works on a two-component copy, which is then written back to the same places.
  PSpinVector<T, 2> h = halfOf<sign>(site);
  operation(h, x);
  for (int s = 0; s < 2; ++s) site.elem(sign > 0 ? s : s + 2) = h.elem(s);
}
// Adds a chiral projection to a site, or subtracts it: only two of the four spin components change.
template <class T, Accumulation Op, int sign, class A>
WREN_INLINE void updateSite(PSpinVector<T, 4>& site, const Op& operation,
                            const UnaryNode<FnChiralProject<sign>, A>& tree, int i)
{
  // Evaluates the operand of the projection, tree.child, and not the projection itself, so no
  // zeros are filled in or added.
  updateHalf<sign>(site, operation, halfOf<sign>(valueAt(tree.child, i)));
}
// The same for a constant times a projection, whose outermost node is the product and so does not
// match the overload above. The constant is a scalar in spin and colour, so it can multiply the
// two kept components after the selection.
template <class T, Accumulation Op, int sign, class S, class A>
WREN_INLINE void
updateSite(PSpinVector<T, 4>& site, const Op& operation,
           const BinaryNode<OpMultiply, ConstantLeaf<PScalar<PScalar<S>>>, UnaryNode<FnChiralProject<sign>, A>>& tree,
           int i)
{
  updateHalf<sign>(site, operation, valueAt(tree.left, i) * halfOf<sign>(valueAt(tree.right.child, i)));
}

// Defines, for one direction and sign, the two function objects and the functions that apply them
// in formulas.
#define WREN_SPIN_PROJECTION(name, mu, sign)                                                                           \
  using FnSpinProject##name = FnSpinProject<mu, sign>;                                                                 \
  using FnSpinReconstruct##name = FnSpinReconstruct<mu, sign>;                                                         \
  template <Operand A> WREN_INLINE auto spinProject##name(const A& a) { return apply(FnSpinProject##name(), a); }      \
  template <Operand A> WREN_INLINE auto spinReconstruct##name(const A& a)                                              \
  {                                                                                                                    \
    return apply(FnSpinReconstruct##name(), a);                                                                        \
  }
WREN_SPIN_PROJECTION(Dir0Plus, 0, 1)
WREN_SPIN_PROJECTION(Dir0Minus, 0, -1)
WREN_SPIN_PROJECTION(Dir1Plus, 1, 1)
WREN_SPIN_PROJECTION(Dir1Minus, 1, -1)
WREN_SPIN_PROJECTION(Dir2Plus, 2, 1)
WREN_SPIN_PROJECTION(Dir2Minus, 2, -1)
WREN_SPIN_PROJECTION(Dir3Plus, 3, 1)
WREN_SPIN_PROJECTION(Dir3Minus, 3, -1)
#undef WREN_SPIN_PROJECTION

} // namespace Wren
