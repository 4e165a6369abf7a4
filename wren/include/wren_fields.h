// Lattice fields and site constants, and the assignments that compute formulas into them.
#pragma once

#include "wren_default_allocator.h"
#include "wren_layout.h"
#include "wren_operations.h"
#include "wren_subset.h"

#include <utility>

namespace Wren {

struct Zero
{
};
inline constexpr Zero zero;

// --- Evaluation: one pass over the sites of the subset ---

// Computes a formula at site i and assigns the value to `site` by =, += or the like. Formulas that change only some of
// the spin components have overloads.
template <class T, class Op, class Tree>
WREN_INLINE void updateSite(T& site, const Op& operation, const Tree& tree, int i)
{
  operation(site, valueAt(tree, i));
}

// Computes a formula on the sites of a subset and assigns it to the target there. Each value is complete before its
// site is written, so the formula may contain the target.
template <class T, class Op, class Tree, class C>
void evaluate(OLattice<T>& target, const Op& operation, const WrenExpr<Tree, C>& rhs, const Subset& s)
{
  T* const to = &target.elem(0);
  const Tree tree = rhs.tree; // a copy of its own, which the stores below cannot change
  if (s.hasOrderedRep()) {
    const int end = s.end();
#pragma GCC ivdep
    for (int i = s.start(); i <= end; ++i) updateSite(to[i], operation, tree, i);
  } else {
    const int* const sites = s.siteTable()->begin();
    const int count = s.numSiteTable();
    for (int j = 0; j < count; ++j) updateSite(to[sites[j]], operation, tree, sites[j]);
  }
}

template <class T, class Op, class Tree, class S>
void evaluate(OScalar<T>& target, const Op& operation, const WrenExpr<Tree, OScalar<S>>& rhs, const Subset& = all)
{
  operation(target.elem(), forEach(rhs, ElemLeaf(), OpCombine()));
}

// --- What fields and constants share ---

// Turns the right-hand side x of an assignment into a formula. x is a field, a constant, a formula or a plain number,
// and C the type of the left-hand side.
template <class C, class X> WREN_INLINE auto rightHandSide(const X& x)
{
  if constexpr (PlainNumber<X>) {
    using W = Word<SiteOf<C>>; // k *= 0.5 halves integers too
    using Number = std::conditional_t<std::is_integral_v<W> && std::is_integral_v<X>, W, double>;
    using Leaf = ConstantLeaf<PScalar<PScalar<RScalar<Number>>>>;
    return formula<false>(
        UnaryNode<OpIdentity, Leaf>{OpIdentity(), {scalar(scalar(RScalar<Number>(static_cast<Number>(x))))}});
  } else
    return Wren_identity(x);
}

template <class C, class X>
concept AssignableTo = PlainNumber<X> || ConstantOperand<X> ||(LatticeOperand<X>&& LatticeOperand<C>);

// Gives the class D the operators +=, -=, *= and their like. D is a field, a field on a subset or a constant, and has
// assign(operation, formula).
template <class D, class C> class Assignments
{
public:
  template <class X> decltype(auto) assign(const X& x) { return static_cast<D&>(*this) = x; }

  template <class X>
  requires AssignableTo<C, X>
  decltype(auto) operator+=(const X& x) { return change(OpAddAssign(), x); }
  template <class X>
  requires AssignableTo<C, X>
  decltype(auto) operator-=(const X& x) { return change(OpSubtractAssign(), x); }
  template <class X>
  requires AssignableTo<C, X>
  decltype(auto) operator*=(const X& x) { return change(OpMultiplyAssign(), x); }
  template <class X>
  requires AssignableTo<C, X>
  decltype(auto) operator/=(const X& x) { return change(OpDivideAssign(), x); }
  template <class X>
  requires AssignableTo<C, X>
  decltype(auto) operator&=(const X& x) { return change(OpBitwiseAndAssign(), x); }
  template <class X>
  requires AssignableTo<C, X>
  decltype(auto) operator|=(const X& x) { return change(OpBitwiseOrAssign(), x); }
  template <class X>
  requires AssignableTo<C, X>
  decltype(auto) operator>>=(const X& x) { return change(OpRightShiftAssign(), x); }

private:
  template <class Op, class X> D& change(const Op& operation, const X& x)
  {
    D& self = static_cast<D&>(*this);
    self.assign(operation, rightHandSide<C>(x));
    return self;
  }
};

// --- Site constants ---

template <class T> class OScalar : public Assignments<OScalar<T>, OScalar<T>>
{
public:
  OScalar() = default;
  OScalar(const OScalar&) = default;
  OScalar(const Zero&) { zero_rep(value); }
  explicit OScalar(const T& site) : value(site) {}
  template <class X>
  requires(AssignableTo<OScalar, X> && !std::is_same_v<X, OScalar>) OScalar(const X& x)
  {
    assign(OpAssign(), rightHandSide<OScalar>(x));
  }

  OScalar& operator=(const OScalar&) = default;
  OScalar& operator=(const Zero&)
  {
    zero_rep(value);
    return *this;
  }
  template <class X>
  requires(AssignableTo<OScalar, X> && !std::is_same_v<X, OScalar>) OScalar& operator=(const X& x)
  {
    assign(OpAssign(), rightHandSide<OScalar>(x));
    return *this;
  }

  using Assignments<OScalar, OScalar>::assign;
  template <class Op, class Tree, class S> void assign(const Op& operation, const WrenExpr<Tree, OScalar<S>>& rhs)
  {
    evaluate(*this, operation, rhs);
  }

  WREN_INLINE T& elem() { return value; }
  WREN_INLINE const T& elem() const { return value; }

private:
  T value;
};

// --- Fields ---

// A field on a subset, as in f[even] = g: assignments leave the other sites as they are.
template <class T> class OSubLattice : public Assignments<OSubLattice<T>, OLattice<T>>
{
public:
  OSubLattice(OLattice<T>& field, const Subset& subset) : field(field), subset(subset) {}
  OSubLattice(const OSubLattice&) = default;

  void operator=(const Zero&);
  template <class X>
  requires AssignableTo<OLattice<T>, X>
  void operator=(const X& x) { assign(OpAssign(), rightHandSide<OLattice<T>>(x)); }
  void operator=(const OSubLattice&) = delete;

  using Assignments<OSubLattice, OLattice<T>>::assign;
  template <class Op, class Tree, class C> void assign(const Op& operation, const WrenExpr<Tree, C>& rhs)
  {
    evaluate(field, operation, rhs, subset);
  }

private:
  OLattice<T>& field;
  const Subset& subset;
};

// Takes memory for one field on this node. Ends the run when there is none left.
void* takeFieldMemory(std::size_t bytesPerSite);

// A lattice field: a value T for each site of this node, in the order of the layout's site numbers. Fields can be made
// once the layout exists.
template <class T> class OLattice : public Assignments<OLattice<T>, OLattice<T>>
{
public:
  OLattice() : sites(static_cast<T*>(takeFieldMemory(sizeof(T)))) {}
  OLattice(const OLattice& a) : OLattice() { *this = a; }
  OLattice(const Zero&) : OLattice() { zero_rep(*this); }
  template <class X>
  requires(AssignableTo<OLattice, X> && !std::is_same_v<X, OLattice>) OLattice(const X& x) : OLattice() { *this = x; }
  // Takes over the other field's memory. That field may then only be destroyed, or take another field by moving.
  OLattice(OLattice&& a) noexcept : sites(std::exchange(a.sites, nullptr)) {}
  ~OLattice()
  {
    if (sites) Allocator::WrenDefaultAllocator::Instance().free(sites);
  }

  OLattice& operator=(const OLattice& a)
  {
    assign(OpAssign(), Wren_identity(a));
    return *this;
  }
  OLattice& operator=(OLattice&& a) noexcept
  {
    std::swap(sites, a.sites);
    return *this;
  }
  OLattice& operator=(const Zero&)
  {
    zero_rep(*this);
    return *this;
  }
  template <class X>
  requires(AssignableTo<OLattice, X> && !std::is_same_v<X, OLattice>) OLattice& operator=(const X& x)
  {
    assign(OpAssign(), rightHandSide<OLattice>(x));
    return *this;
  }

  using Assignments<OLattice, OLattice>::assign;
  template <class Op, class Tree, class C> void assign(const Op& operation, const WrenExpr<Tree, C>& rhs)
  {
    evaluate(*this, operation, rhs, all);
  }

  OSubLattice<T> operator[](const Subset& s) { return {*this, s}; }

  // The value at site i of this node.
  WREN_INLINE T& elem(int i) { return sites[i]; }
  WREN_INLINE const T& elem(int i) const { return sites[i]; }

private:
  T* sites;
};

template <class T> void zero_rep(OLattice<T>& a)
{
  const int V = Layout::sitesOnNode();
  for (int i = 0; i < V; ++i) zero_rep(a.elem(i));
}
template <class T> void zero_rep(OScalar<T>& a) { zero_rep(a.elem()); }

template <class T> void OSubLattice<T>::operator=(const Zero&)
{
  if (subset.hasOrderedRep())
    for (int i = subset.start(); i <= subset.end(); ++i) zero_rep(field.elem(i));
  else
    for (int j = 0; j < subset.numSiteTable(); ++j) zero_rep(field.elem((*subset.siteTable())[j]));
}

// Copies a field at the sites where the mask is true.
template <class T, class S, class M> void copymask(OLattice<T>& to, const OLattice<M>& mask, const OLattice<S>& from)
{
  const int V = Layout::sitesOnNode();
  for (int i = 0; i < V; ++i)
    if (mask.elem(i).elem().elem().elem()) OpAssign()(to.elem(i), from.elem(i));
}

// --- Writing one component of every site ---

// Writes x into one spin or colour component of the target at every site. The operation says which component; the
// target is a field, a field on a subset, or a constant.
template <class C, Operand X> WREN_INLINE C& poke(C& target, const auto& operation, const X& x)
{
  target.assign(operation, rightHandSide<X>(x));
  return target;
}
template <class C, Operand X> C& pokeSpin(C&& target, const X& x, int row)
{
  return poke(target, FnPokeSpinVector{row}, x);
}
template <class C, Operand X> C& pokeSpin(C&& target, const X& x, int row, int column)
{
  return poke(target, FnPokeSpinMatrix{row, column}, x);
}
template <class C, Operand X> C& pokeColor(C&& target, const X& x, int row)
{
  return poke(target, FnPokeColorVector{row}, x);
}
template <class C, Operand X> C& pokeColor(C&& target, const X& x, int row, int column)
{
  return poke(target, FnPokeColorMatrix{row, column}, x);
}

} // namespace Wren
