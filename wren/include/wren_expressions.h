// Formulas of whole fields. An operator only notes its operands; the assignment that takes the formula computes it,
// site by site, in one pass. A formula refers to its fields, so it is used in the statement that wrote it.
#pragma once

#include "wren_sitetypes.h"

#include <type_traits>

namespace Wren {

template <class T> class OLattice; // one site value T for every site of this node
template <class T> class OScalar;  // one T that stands for the whole lattice

// --- Leaves and nodes: at(i) is the value at site i ---

template <class T> struct FieldLeaf
{
  const T* sites;
  WREN_INLINE const T& at(int i) const { return sites[i]; }
};

// A constant is copied while it is small, so that the loop over the sites keeps it in registers.
template <class T> struct ConstantLeaf
{
  std::conditional_t<sizeof(T) <= 16, T, const T&> value;
  WREN_INLINE const T& at(int) const { return value; }
};

template <class Op, class A> struct UnaryNode
{
  Op operation;
  A child;
  WREN_INLINE decltype(auto) at(int i) const { return operation(child.at(i)); }
};

template <class Op, class A, class B> struct BinaryNode
{
  Op operation;
  A left;
  B right;
  WREN_INLINE decltype(auto) at(int i) const { return operation(left.at(i), right.at(i)); }
};

template <class Op, class A, class B, class C> struct TrinaryNode
{
  Op operation;
  A first;
  B second;
  C third;
  WREN_INLINE decltype(auto) at(int i) const { return operation(first.at(i), second.at(i), third.at(i)); }
};

// A formula and the kind of its value: C is OLattice<T> or OScalar<T>.
template <class Tree, class C> struct WrenExpr
{
  using Container = C;
  Tree tree;
  WREN_INLINE decltype(auto) at(int i) const { return tree.at(i); }
};

// --- Operands ---

template <class X> struct OperandTraits
{
};
template <class T> struct OperandTraits<OLattice<T>>
{
  using Container = OLattice<T>;
  using Site = T;
  static constexpr bool lattice = true;
  static WREN_INLINE auto leaf(const OLattice<T>& a) { return FieldLeaf<T>{&a.elem(0)}; }
};
template <class T> struct OperandTraits<OScalar<T>>
{
  using Container = OScalar<T>;
  using Site = T;
  static constexpr bool lattice = false;
  static WREN_INLINE auto leaf(const OScalar<T>& a) { return ConstantLeaf<T>{a.elem()}; }
};
template <class Tree, class C> struct OperandTraits<WrenExpr<Tree, C>> : OperandTraits<C>
{
  static WREN_INLINE const Tree& leaf(const WrenExpr<Tree, C>& a) { return a.tree; }
};

template <class X>
concept Operand = requires
{
  typename OperandTraits<X>::Site;
};
template <class X>
concept LatticeOperand = Operand<X> && OperandTraits<X>::lattice;
template <class X>
concept ConstantOperand = Operand<X> && !OperandTraits<X>::lattice;
template <class X> using SiteOf = typename OperandTraits<X>::Site;

template <class X>
concept PlainNumber = std::is_arithmetic_v<X>;

// What an operator takes: fields, constants and formulas, one of them perhaps a plain number.
template <class A, class B>
concept Operands = (Operand<A> && (Operand<B> || PlainNumber<B>)) || (PlainNumber<A> && Operand<B>);

template <Operand X> struct WordType<X> : WordType<SiteOf<X>>
{
};

// The leaf of x in a formula beside Other. A plain number takes the number type found there, but 0.5 beside integers
// stays 0.5.
template <class Other, Operand X> WREN_INLINE decltype(auto) leafBeside(const X& x)
{
  return OperandTraits<X>::leaf(x);
}
template <class Other, PlainNumber X> WREN_INLINE auto leafBeside(X x)
{
  using W = Word<Other>;
  using T = std::conditional_t<std::is_integral_v<W> && std::is_floating_point_v<X>, X, W>;
  return ConstantLeaf<PScalar<PScalar<RScalar<T>>>>{scalar(scalar(RScalar<T>(static_cast<T>(x))))};
}

template <class X>
inline constexpr bool isLattice = [] {
  if constexpr (Operand<X>)
    return OperandTraits<X>::lattice;
  else
    return false;
}();

// --- Building formulas ---

template <bool lattice, class Tree> WREN_INLINE auto formula(const Tree& tree)
{
  using T = std::remove_cvref_t<decltype(tree.at(0))>;
  return WrenExpr<Tree, std::conditional_t<lattice, OLattice<T>, OScalar<T>>>{tree};
}

template <class Op, Operand A> WREN_INLINE auto apply(const Op& op, const A& a)
{
  return formula<isLattice<A>>(UnaryNode{op, OperandTraits<A>::leaf(a)});
}

template <class Op, class A, class B>
requires Operands<A, B> WREN_INLINE auto apply(const Op& op, const A& a, const B& b)
{
  return formula < isLattice<A> || isLattice < B >> (BinaryNode{op, leafBeside<B>(a), leafBeside<A>(b)});
}

// Fields and constants as formulas of themselves.
struct OpIdentity
{
  template <class T> WREN_INLINE const T& operator()(const T& a) const { return a; }
};
template <Operand A> WREN_INLINE auto Wren_identity(const A& a) { return apply(OpIdentity(), a); }

} // namespace Wren
