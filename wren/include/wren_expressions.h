// Formulas of whole fields. An operator only notes its operands; the assignment that takes the formula computes it,
// site by site, in one pass. A formula refers to its fields, so it is used in the statement that wrote it.
#pragma once

#include "wren_sitetypes.h"

#include <type_traits>
#include <utility>

namespace Wren {

template <class T> class OLattice; // one site value T for every site of this node
template <class T> class OScalar;  // one T that stands for the whole lattice

// --- Leaves and nodes ---

template <class T> struct FieldLeaf
{
  const T* sites;
};

// A constant in a formula. A small one is copied, so that the loop over the sites keeps it in registers.
template <class T> struct ConstantLeaf
{
  std::conditional_t<sizeof(T) <= 16, T, const T&> value;
};

template <class Op, class A> struct UnaryNode
{
  Op operation;
  A child;
};

template <class Op, class A, class B> struct BinaryNode
{
  Op operation;
  A left;
  B right;
};

template <class Op, class A, class B, class C> struct TrinaryNode
{
  Op operation;
  A first;
  B second;
  C third;
};

template <class Op, class A> UnaryNode(Op, A) -> UnaryNode<Op, A>;
template <class Op, class A, class B> BinaryNode(Op, A, B) -> BinaryNode<Op, A, B>;
template <class Op, class A, class B, class C> TrinaryNode(Op, A, B, C) -> TrinaryNode<Op, A, B, C>;

// A formula, as the tree of its operations. C is the type of its value: OLattice<T> for a field, OScalar<T> for a
// constant.
template <class Tree, class C> struct WrenExpr
{
  using Container = C;
  Tree tree;
};

// --- Operands, and the leaves that stand for them in a tree ---

template <class X> struct OperandTraits
{
};
template <class T> struct OperandTraits<OLattice<T>>
{
  using Container = OLattice<T>;
  using Site = T;
  static constexpr bool lattice = true;
};
template <class T> struct OperandTraits<OScalar<T>>
{
  using Container = OScalar<T>;
  using Site = T;
  static constexpr bool lattice = false;
};
template <class Tree, class C> struct OperandTraits<WrenExpr<Tree, C>> : OperandTraits<C>
{
};

template <class X> struct CreateLeaf;
template <class T> struct CreateLeaf<OLattice<T>>
{
  using Leaf_t = FieldLeaf<T>;
  static WREN_INLINE Leaf_t make(const OLattice<T>& a) { return {&a.elem(0)}; }
};
template <class T> struct CreateLeaf<OScalar<T>>
{
  using Leaf_t = ConstantLeaf<T>;
  static WREN_INLINE Leaf_t make(const OScalar<T>& a) { return {a.elem()}; }
};
template <class Tree, class C> struct CreateLeaf<WrenExpr<Tree, C>>
{
  using Leaf_t = Tree;
  static WREN_INLINE const Tree& make(const WrenExpr<Tree, C>& a) { return a.tree; }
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

// Whether the types A and B can stand on the two sides of an operator such as +: fields, constants or formulas, and at
// most one plain number.
template <class A, class B>
concept Operands = (Operand<A> && (Operand<B> || PlainNumber<B>)) || (PlainNumber<A> && Operand<B>);

template <Operand X> struct WordType<X> : WordType<SiteOf<X>>
{
};

// Turns an operand into a node of an expression template. In 2 * f, Other is the type of f: the 2 becomes a float if f
// holds floats.
template <class Other, Operand X> WREN_INLINE decltype(auto) leafBeside(const X& x) { return CreateLeaf<X>::make(x); }
template <class Other, PlainNumber X> WREN_INLINE auto leafBeside(X x)
{
  using W = Word<Other>;
  using T = std::conditional_t<std::is_integral_v<W> && std::is_floating_point_v<X>, X, W>; // never cuts 0.5 to 0
  return ConstantLeaf<PScalar<PScalar<RScalar<T>>>>{scalar(scalar(RScalar<T>(static_cast<T>(x))))};
}

template <class X>
inline constexpr bool isLattice = [] {
  if constexpr (Operand<X>)
    return OperandTraits<X>::lattice;
  else
    return false;
}();

// --- The type of an operation's result, for site values and for whole fields and constants ---

template <class Op, class... A> struct OperationReturn
{
  using Type_t = std::remove_cvref_t<decltype(std::declval<const Op&>()(std::declval<const A&>()...))>;
};
template <class Op, Operand... A> struct OperationReturn<Op, A...>
{
  using Site = typename OperationReturn<Op, SiteOf<A>...>::Type_t;
  using Type_t = std::conditional_t<(isLattice<A> || ...), OLattice<Site>, OScalar<Site>>;
};
template <class A, class Op> using UnaryReturn = OperationReturn<Op, A>;
template <class A, class B, class Op> using BinaryReturn = OperationReturn<Op, A, B>;
template <class A, class B, class C, class Op> using TrinaryReturn = OperationReturn<Op, A, B, C>;

// --- Evaluating a formula's tree: leaves give references to their values, nodes combine what their children give ---

struct EvalLeaf1 // evaluates a formula at site i of this node
{
  int i;
};
struct ElemLeaf // evaluates a formula of constants
{
};
struct OpCombine // applies each operation to its operands
{
};

template <class CombineTag, class Op, class... A> struct Combine;
template <class Op, class... A> struct Combine<OpCombine, Op, A...> : OperationReturn<Op, A...>
{
  static WREN_INLINE decltype(auto) combine(const A&... a, const Op& op, OpCombine) { return op(a...); }
};
template <class A, class Op, class Tag> using Combine1 = Combine<Tag, Op, A>;
template <class A, class B, class Op, class Tag> using Combine2 = Combine<Tag, Op, A, B>;
template <class A, class B, class C, class Op, class Tag> using Combine3 = Combine<Tag, Op, A, B, C>;

// Evaluates an expression template of type X, such as 2 * a + b, at one site. The site comes in a LeafTag such as
// EvalLeaf1; CombineTag is OpCombine.
template <class X, class LeafTag, class CombineTag> struct ForEach
{
  using Type_t = std::remove_cvref_t<decltype(std::declval<const X&>().at(0))>;
  static WREN_INLINE decltype(auto) apply(const X& leaf, EvalLeaf1 at, CombineTag) { return leaf.at(at.i); }
};

template <class T, class Tag> struct ForEach<FieldLeaf<T>, EvalLeaf1, Tag>
{
  using Type_t = T;
  static WREN_INLINE const T& apply(const FieldLeaf<T>& leaf, EvalLeaf1 at, Tag) { return leaf.sites[at.i]; }
};

template <class T, class At, class Tag> struct ForEach<ConstantLeaf<T>, At, Tag>
{
  using Type_t = T;
  static WREN_INLINE const T& apply(const ConstantLeaf<T>& leaf, At, Tag) { return leaf.value; }
};

template <class Op, class A, class At, class Tag> struct ForEach<UnaryNode<Op, A>, At, Tag>
{
  using Child = ForEach<A, At, Tag>;
  using Node = Combine1<typename Child::Type_t, Op, Tag>;
  using Type_t = typename Node::Type_t;
  static WREN_INLINE decltype(auto) apply(const UnaryNode<Op, A>& n, At at, Tag c)
  {
    return Node::combine(Child::apply(n.child, at, c), n.operation, c);
  }
};

template <class Op, class A, class B, class At, class Tag> struct ForEach<BinaryNode<Op, A, B>, At, Tag>
{
  using Left = ForEach<A, At, Tag>;
  using Right = ForEach<B, At, Tag>;
  using Node = Combine2<typename Left::Type_t, typename Right::Type_t, Op, Tag>;
  using Type_t = typename Node::Type_t;
  static WREN_INLINE decltype(auto) apply(const BinaryNode<Op, A, B>& n, At at, Tag c)
  {
    return Node::combine(Left::apply(n.left, at, c), Right::apply(n.right, at, c), n.operation, c);
  }
};

template <class Op, class A, class B, class C, class At, class Tag> struct ForEach<TrinaryNode<Op, A, B, C>, At, Tag>
{
  using First = ForEach<A, At, Tag>;
  using Second = ForEach<B, At, Tag>;
  using Third = ForEach<C, At, Tag>;
  using Node = Combine3<typename First::Type_t, typename Second::Type_t, typename Third::Type_t, Op, Tag>;
  using Type_t = typename Node::Type_t;
  static WREN_INLINE decltype(auto) apply(const TrinaryNode<Op, A, B, C>& n, At at, Tag c)
  {
    return Node::combine(First::apply(n.first, at, c), Second::apply(n.second, at, c), Third::apply(n.third, at, c),
                         n.operation, c);
  }
};

template <class Tree, class C, class At, class Tag> struct ForEach<WrenExpr<Tree, C>, At, Tag>
{
  using Root = ForEach<Tree, At, Tag>;
  using Type_t = typename Root::Type_t;
  static WREN_INLINE decltype(auto) apply(const WrenExpr<Tree, C>& x, At at, Tag c)
  {
    return Root::apply(x.tree, at, c);
  }
};

template <class X, class At, class Tag> WREN_INLINE decltype(auto) forEach(const X& x, At at, Tag c)
{
  return ForEach<X, At, Tag>::apply(x, at, c);
}

// The value that a formula, or a part of one, has at site i.
template <class X> WREN_INLINE decltype(auto) valueAt(const X& x, int i)
{
  return forEach(x, EvalLeaf1{i}, OpCombine());
}
template <class X> using ValueOf = typename ForEach<X, EvalLeaf1, OpCombine>::Type_t;

// --- Building formulas ---

template <class Tree, class C> struct MakeReturn
{
  using Expression_t = WrenExpr<Tree, C>;
  static WREN_INLINE Expression_t make(const Tree& tree) { return {tree}; }
};

template <bool lattice, class Tree> WREN_INLINE auto formula(const Tree& tree)
{
  return MakeReturn<Tree, std::conditional_t<lattice, OLattice<ValueOf<Tree>>, OScalar<ValueOf<Tree>>>>::make(tree);
}

template <class Op, Operand A> WREN_INLINE auto apply(const Op& op, const A& a)
{
  using Node = UnaryNode<Op, typename CreateLeaf<A>::Leaf_t>;
  return MakeReturn<Node, typename UnaryReturn<A, Op>::Type_t>::make({op, CreateLeaf<A>::make(a)});
}

template <class Op, class A, class B>
requires Operands<A, B> WREN_INLINE auto apply(const Op& op, const A& a, const B& b)
{
  return formula < isLattice<A> || isLattice < B >> (BinaryNode{op, leafBeside<B>(a), leafBeside<A>(b)});
}

// The operation that returns its operand. It makes a formula of a single field or constant.
struct OpIdentity
{
  template <class T> WREN_INLINE const T& operator()(const T& a) const { return a; }
};
template <Operand A> WREN_INLINE auto Wren_identity(const A& a) { return apply(OpIdentity(), a); }
template <class Tree, class C> WREN_INLINE WrenExpr<Tree, C> Wren_identity(const WrenExpr<Tree, C>& a) { return a; }

} // namespace Wren
