// The operations that formulas are made of: what each computes at one site, and the operators and functions that write
// it.
#pragma once

#include "wren_expressions.h"
#include "wren_sitearithmetic.h"

namespace Wren {

// --- What each operation computes at one site ---

#define WREN_UNARY(Tag, value)                                                                                         \
  struct Tag                                                                                                           \
  {                                                                                                                    \
    template <class A> WREN_INLINE auto operator()(const A& a) const { return value; }                                 \
  };
// The text of `value` is pasted into the operator, so it has to name the operands a and b as they
// are called here. Returning auto gives a value of its own, so a result never refers back to an
// operand.
#define WREN_BINARY(Tag, value)                                                                                        \
  struct Tag                                                                                                           \
  {                                                                                                                    \
    template <class A, class B> WREN_INLINE auto operator()(const A& a, const B& b) const { return value; }            \
  };
// Operations given by what they do to the plain numbers x and y of their operands.
#define WREN_UNARY_NUMBERS(Tag, value) WREN_UNARY(Tag, (OnNumbers{[](auto x) { return value; }}(a)))
// Here `value` is written in x and y and becomes the body of a lambda that OnNumbers applies. The
// type of that expression is the type of the result: & on two bool numbers would give an int,
// which is why OpBitwiseAnd casts back with decltype(x).
#define WREN_BINARY_NUMBERS(Tag, value) WREN_BINARY(Tag, (OnNumbers{[](auto x, auto y) { return value; }}(a, b)))

WREN_BINARY(OpAdd, a + b)
WREN_BINARY(OpSubtract, a - b)
WREN_BINARY(OpMultiply, (a * b))
WREN_BINARY(OpDivide, a / b)
WREN_BINARY_NUMBERS(OpMod, x % y)
WREN_UNARY(OpUnaryMinus, -a)
WREN_BINARY(OpAdjMultiply, adjMultiply(a, b))
WREN_BINARY(OpMultiplyAdj, multiplyAdj(a, b))
WREN_BINARY(OpAdjMultiplyAdj, adjMultiplyAdj(a, b))

WREN_BINARY_NUMBERS(OpLT, x < y)
WREN_BINARY_NUMBERS(OpLE, x <= y)
WREN_BINARY_NUMBERS(OpGT, x > y)
WREN_BINARY_NUMBERS(OpGE, x >= y)
WREN_BINARY(OpEQ, equal(a, b))
WREN_BINARY(OpNE, (OnNumbers{[](bool x) { return !x; }}(equal(a, b))))
WREN_BINARY_NUMBERS(OpAnd, x&& y)
WREN_BINARY_NUMBERS(OpOr, x || y)
WREN_UNARY_NUMBERS(OpNot, !x)
WREN_BINARY_NUMBERS(OpBitwiseAnd, decltype(x)(x& y))
WREN_BINARY(OpBitwiseOr, bitwiseOr(a, b))
WREN_BINARY(OpLeftShift, leftShift(a, b))

WREN_UNARY_NUMBERS(FnSqrt, std::sqrt(x))
WREN_UNARY_NUMBERS(FnFabs, std::fabs(x))
WREN_UNARY_NUMBERS(FnSin, std::sin(x))
WREN_UNARY_NUMBERS(FnCos, std::cos(x))
WREN_UNARY_NUMBERS(FnExp, std::exp(x))
WREN_UNARY_NUMBERS(FnArcCos, std::acos(x))
WREN_UNARY_NUMBERS(FnFloor, std::floor(x))
WREN_BINARY_NUMBERS(FnPow, std::pow(x, y))
WREN_BINARY_NUMBERS(FnArcTan2, std::atan2(x, y))

WREN_UNARY(FnReal, real(a))
WREN_UNARY(FnImag, imag(a))
WREN_BINARY(FnCmplx, cmplx(a, b))
WREN_UNARY(FnConjugate, conj(a))
WREN_UNARY(FnTimesI, timesI(a))
WREN_UNARY(FnTimesMinusI, timesMinusI(a))

WREN_UNARY(FnAdjoint, adj(a))
WREN_UNARY(FnTranspose, transpose(a))
WREN_UNARY(FnTransposeSpin, transposeSpin(a))
WREN_UNARY(FnTrace, trace(a))
WREN_UNARY(FnRealTrace, realTrace(a))
WREN_UNARY(FnTraceSpin, traceSpin(a))
WREN_UNARY(FnTraceColor, traceColor(a))
WREN_BINARY(FnTraceMultiply, traceMultiply(a, b))
WREN_BINARY(FnTraceColorMultiply, traceColorMultiply(a, b))
WREN_BINARY(FnTraceSpinMultiply, traceSpinMultiply(a, b))
WREN_BINARY(FnTraceSpinOuterProduct, traceSpinOuterProduct(a, b))

WREN_UNARY(FnLocalNorm2, localNorm2(a))
WREN_BINARY(FnLocalInnerProduct, localInnerProduct(a, b))
WREN_BINARY(FnLocalInnerProductReal, localInnerProductReal(a, b))
WREN_BINARY(FnOuterProduct, outerProduct(a, b))

// Chooses the value a where the condition holds, else b. The condition is Boolean or real: zero is false, everything
// else (NaN too) is true.
struct FnWhere
{
  // Both values are already computed when this runs; it only selects. The result has the type A
  // whichever one is chosen.
  template <class C, class A, class B> WREN_INLINE A operator()(const C& condition, const A& a, const B& b) const
  {
    // Because the result has the type A, a b with other numbers would be rounded or widened
    // without notice. Such a mix is refused at compile time instead.
    static_assert(std::is_same_v<Word<A>, Word<B>>, "where: both values need numbers of the same type");
    A other;
    // B may still be another type than A with the same kind of numbers. Converting first gives
    // both arms of the choice below the same type.
    convert(other, b);
    // Looks at the first number of the condition and at no other, so the condition has to be a
    // single number per site. For example, 0.5 chooses a, while 0 and -0.0 choose b.
    return numbersOf(condition)[0] != 0 ? a : other;
  }
};

// These tags carry data: the row is stored in the operation and travels with the formula until a
// site is computed. Nothing here checks its range.
#define WREN_ROW(Tag, value)                                                                                           \
  struct Tag                                                                                                           \
  {                                                                                                                    \
    int row;                                                                                                           \
    template <class A> WREN_INLINE auto operator()(const A& a) const { return value; }                                 \
  };
// The members are set by position, as in FnPeekSpinMatrix{row, column}, so their order matters.
#define WREN_ROW_COLUMN(Tag, value)                                                                                    \
  struct Tag                                                                                                           \
  {                                                                                                                    \
    int row, column;                                                                                                   \
    template <class A> WREN_INLINE auto operator()(const A& a) const { return value; }                                 \
  };
// Spin is the outer level of a site value, so its elements are reached directly with elem().
// Colour lies inside spin, so the colour versions use each() to take the element within every spin
// component. scalar() puts a level with one element in place of the one that was indexed away,
// which keeps the nesting of the levels intact.
WREN_ROW(FnPeekSpinVector, scalar(a.elem(row)))
WREN_ROW_COLUMN(FnPeekSpinMatrix, scalar(a.elem(row, column)))
WREN_ROW(FnPeekColorVector, each([this](const auto& x) { return scalar(x.elem(row)); }, a))
WREN_ROW_COLUMN(FnPeekColorMatrix, each([this](const auto& x) { return scalar(x.elem(row, column)); }, a))

// --- Assignment: the value is complete before the target is written ---

struct OpAssign
{
  // If both types are the same, overload resolution prefers this more specialised version, a plain
  // copy. Otherwise the one below converts.
  template <class A> WREN_INLINE void operator()(A& a, const A& b) const { a = b; }
  template <class A, class B> WREN_INLINE void operator()(A& a, const B& b) const { convert(a, b); }
};
// `value` reads the old a and yields a complete result, which OpAssign then copies or converts.
// This order matters for a matrix product, where every element of the result needs a whole row of
// the old a.
#define WREN_ASSIGNMENT(Tag, value)                                                                                    \
  struct Tag                                                                                                           \
  {                                                                                                                    \
    template <class A, class B> WREN_INLINE void operator()(A& a, const B& b) const { OpAssign()(a, value); }          \
  };
WREN_ASSIGNMENT(OpAddAssign, a + b)
WREN_ASSIGNMENT(OpSubtractAssign, a - b)
WREN_ASSIGNMENT(OpMultiplyAssign, (a * b))
WREN_ASSIGNMENT(OpBitwiseAndAssign, OpBitwiseAnd()(a, b))
WREN_ASSIGNMENT(OpBitwiseOrAssign, OpBitwiseOr()(a, b))
WREN_ASSIGNMENT(OpRightShiftAssign, (OnNumbers{[](auto x, auto y) { return x >> y; }}(a, b)))
struct OpDivideAssign
{
  template <class A, class B> WREN_INLINE void operator()(A& a, const B& b) const
  {
    // A real divisor is read as one number, numbersOf(b)[0], and each number of a is divided by
    // it. The lambda holds a copy of that number, so the divisor stays the same even if b is a
    // itself.
    if constexpr (isComplex<B>)
      OpAssign()(a, a / b);
    else // a / b may multiply by the inverse, and 49 / 49 has to be 1
      a = eachNumber([y = numbersOf(b)[0]](auto x) { return x / y; }, a);
  }
};

// Multiplies the value at a single site in place.
template <SiteValue A, SiteValue B> WREN_INLINE A& operator*=(A& a, const B& b)
{
  // The product is complete before a is written, so a *= a gives the square of the old value.
  OpMultiplyAssign()(a, b);
  return a;
}
template <SiteValue A, SiteValue B> WREN_INLINE A& operator/=(A& a, const B& b)
{
  OpDivideAssign()(a, b);
  return a;
}

// Writes one spin component of a and leaves the others as they are, so a has to hold valid values
// beforehand. b needs a spin level with a single element, which is the form that peekSpin gives.
struct FnPokeSpinVector
{
  int row;
  template <class A, class B> WREN_INLINE void operator()(A& a, const B& b) const { convert(a.elem(row), b.elem()); }
};
struct FnPokeSpinMatrix
{
  int row, column;
  template <class A, class B> WREN_INLINE void operator()(A& a, const B& b) const
  {
    convert(a.elem(row, column), b.elem());
  }
};

struct FnPokeColorVector
{
  int row;
  template <class A, class B> WREN_INLINE void operator()(A& a, const B& b) const
  {
    // Steps through a and b together, so that x and y are the colour levels of the same spin
    // element. b therefore needs a value for each spin element of a, and each value has a single
    // colour element.
    eachPair([this](auto& x, const auto& y) { convert(x.elem(row), y.elem()); }, a, b);
  }
};
struct FnPokeColorMatrix
{
  int row, column;
  template <class A, class B> WREN_INLINE void operator()(A& a, const B& b) const
  {
    // Replaces one element of the colour matrix in each spin element; the rest of a is kept.
    eachPair([this](auto& x, const auto& y) { convert(x.elem(row, column), y.elem()); }, a, b);
  }
};

#undef WREN_UNARY
#undef WREN_BINARY
#undef WREN_UNARY_NUMBERS
#undef WREN_BINARY_NUMBERS
#undef WREN_ROW
#undef WREN_ROW_COLUMN
#undef WREN_ASSIGNMENT

// --- The operators ---

#define WREN_OPERATOR(symbol, Tag)                                                                                     \
  template <class A, class B>                                                                                          \
  requires Operands<A, B> WREN_INLINE auto operator symbol(const A& a, const B& b) { return apply(Tag(), a, b); }
// These build a formula and do no arithmetic yet; the tag is applied later, site by site. So ==
// gives a formula and not a bool, and && and || don't stop early: in x != 0 && y / x > 1 the
// division is made at the sites where x is 0 too.
WREN_OPERATOR(+, OpAdd)
WREN_OPERATOR(-, OpSubtract)
WREN_OPERATOR(/, OpDivide)
WREN_OPERATOR(%, OpMod)
WREN_OPERATOR(<, OpLT)
WREN_OPERATOR(<=, OpLE)
WREN_OPERATOR(>, OpGT)
WREN_OPERATOR(>=, OpGE)
WREN_OPERATOR(==, OpEQ)
WREN_OPERATOR(!=, OpNE)
WREN_OPERATOR(&&, OpAnd)
WREN_OPERATOR(||, OpOr)
WREN_OPERATOR(&, OpBitwiseAnd)
WREN_OPERATOR(|, OpBitwiseOr)
WREN_OPERATOR(<<, OpLeftShift)
#undef WREN_OPERATOR

template <Operand A> WREN_INLINE auto operator-(const A& a) { return apply(OpUnaryMinus(), a); }
template <Operand A> WREN_INLINE auto operator!(const A& a) { return apply(OpNot(), a); }

// The type of a formula's outermost operation, such as OpMultiply for a * b. Void for an operation with three operands,
// such as where(c, a, b), and for fields and constants.
template <class X> struct TopNode
{
  using Tag = void;
};
// Matches by the type of the operation alone. Data stored in the operation, such as a row, plays
// no part.
template <class Op, class A, class C> struct TopNode<WrenExpr<UnaryNode<Op, A>, C>>
{
  using Tag = Op;
};
template <class Op, class A, class B, class C> struct TopNode<WrenExpr<BinaryNode<Op, A, B>, C>>
{
  using Tag = Op;
};
// X has to be a plain type: a const or reference type would match neither specialisation above,
// and the test would be false for every operation. The functions below use it in `if constexpr`,
// so choosing a fused operation costs nothing at run time.
template <class X, class Tag> inline constexpr bool isNode = std::is_same_v<typename TopNode<X>::Tag, Tag>;

// The operand of a formula's outermost operation: b for adj(b).
template <Operand A> WREN_INLINE auto below(const A& a) { return formula<isLattice<A>>(a.tree.child); }

// The product of two operands. In adj(a) * b, the adjoint is taken while multiplying and not in a step of its own.
template <class A, class B>
requires Operands<A, B> WREN_INLINE auto operator*(const A& a, const B& b)
{
  // Only the outermost operation of each operand counts. a * b * adj(c) is grouped as (a * b) *
  // adj(c), and so becomes OpMultiplyAdj on a * b and c. An adjoint deeper inside an operand is
  // computed there.
  constexpr bool adjA = isNode<A, FnAdjoint>, adjB = isNode<B, FnAdjoint>;
  // The case of two adjoints has to come first, since either of the next two tests would accept it
  // and leave one adjoint as a separate step.
  if constexpr (adjA && adjB)
    return apply(OpAdjMultiplyAdj(), below(a), below(b));
  else if constexpr (adjA)
    return apply(OpAdjMultiply(), below(a), b);
  else if constexpr (adjB)
    return apply(OpMultiplyAdj(), a, below(b));
  else
    return apply(OpMultiply(), a, b);
}

// --- The functions ---

#define WREN_FUNCTION(name, Tag)                                                                                       \
  template <Operand A> WREN_INLINE auto name(const A& a) { return apply(Tag(), a); }
// Some names, such as adj and localNorm2, are also those of the functions that the tags call on
// the values at one site. The constraints limit the versions made here to operands of formulas.
#define WREN_FUNCTION2(name, Tag)                                                                                      \
  template <class A, class B>                                                                                          \
  requires Operands<A, B> WREN_INLINE auto name(const A& a, const B& b) { return apply(Tag(), a, b); }
// real and the traces are not in this list: they look at their operand's outermost operation first
// and are written out below.
WREN_FUNCTION(sqrt, FnSqrt)
WREN_FUNCTION(fabs, FnFabs)
WREN_FUNCTION(sin, FnSin)
WREN_FUNCTION(cos, FnCos)
WREN_FUNCTION(exp, FnExp)
WREN_FUNCTION(acos, FnArcCos)
WREN_FUNCTION(floor, FnFloor)
WREN_FUNCTION2(pow, FnPow)
WREN_FUNCTION2(atan2, FnArcTan2)

WREN_FUNCTION(imag, FnImag)
WREN_FUNCTION2(cmplx, FnCmplx)
WREN_FUNCTION(conj, FnConjugate)
WREN_FUNCTION(timesI, FnTimesI)
WREN_FUNCTION(timesMinusI, FnTimesMinusI)

WREN_FUNCTION(adj, FnAdjoint)
WREN_FUNCTION(transpose, FnTranspose)
WREN_FUNCTION(transposeSpin, FnTransposeSpin)

WREN_FUNCTION(localNorm2, FnLocalNorm2)
WREN_FUNCTION2(localInnerProduct, FnLocalInnerProduct)
WREN_FUNCTION2(localInnerProductReal, FnLocalInnerProductReal)
WREN_FUNCTION2(outerProduct, FnOuterProduct)
WREN_FUNCTION2(traceMultiply, FnTraceMultiply)
WREN_FUNCTION2(traceColorMultiply, FnTraceColorMultiply)
WREN_FUNCTION2(traceSpinMultiply, FnTraceSpinMultiply)

// The formula a with Op in place of its outermost operation, on the same two operands.
template <class Op, Operand A> WREN_INLINE auto withOperation(const A& a)
{
  using L = decltype(a.tree.left);
  using R = decltype(a.tree.right);
  // The operation has to have two operands, since left and right are read from its node; callers
  // make sure of this with isNode. Op is default-constructed, so this suits only operations that
  // carry no data. L and R are the declared types of the members, so the new node holds its
  // operands just as the old one did.
  return formula<isLattice<A>>(BinaryNode<Op, L, R>{Op(), a.tree.left, a.tree.right});
}

// The trace over spin and colour. Of a product a * b or adj(a) * b, only the diagonal is computed.
template <Operand A> WREN_INLINE auto trace(const A& a)
{
  // The trace of a * b is the sum of a_ij b_ji. For 3 x 3 matrices that takes 9 multiplications,
  // where the full product takes 27.
  if constexpr (isNode<A, OpMultiply>)
    return withOperation<FnTraceMultiply>(a);
  else if constexpr (isNode<A, OpAdjMultiply>) {
    // The trace of adj(a) * b is the sum of conj(a_ij) b_ij, which is the local inner product.
    // This needs elements that pair off one to one, so operands of different types, such as a
    // single number and a matrix, take the full product and then its trace.
    if constexpr (std::is_same_v<ValueOf<decltype(a.tree.left)>, ValueOf<decltype(a.tree.right)>>)
      return withOperation<FnLocalInnerProduct>(a);
    else
      return apply(FnTrace(), a);
  } else
    return apply(FnTrace(), a);
}
template <Operand A> WREN_INLINE auto traceColor(const A& a)
{
  // Recognises a plain product only. For adj(a) * b, whose operation is OpAdjMultiply, the whole
  // product is computed and then traced.
  if constexpr (isNode<A, OpMultiply>)
    return withOperation<FnTraceColorMultiply>(a);
  else
    return apply(FnTraceColor(), a);
}
template <Operand A> WREN_INLINE auto traceSpin(const A& a)
{
  // For an outer product, the sum over spin is taken directly, without first building all pairs of
  // spin components.
  if constexpr (isNode<A, OpMultiply>)
    return withOperation<FnTraceSpinMultiply>(a);
  else if constexpr (isNode<A, FnOuterProduct>)
    return withOperation<FnTraceSpinOuterProduct>(a);
  else
    return apply(FnTraceSpin(), a);
}
template <Operand A> WREN_INLINE auto real(const A& a)
{
  // Works on what trace() has already rewritten. real(trace(adj(a) * b)) arrives as a local inner
  // product if a and b have the same type, and then only its real part is computed. real(trace(a *
  // b)) arrives as FnTraceMultiply, matches neither test, and has its real part taken afterwards.
  if constexpr (isNode<A, FnTrace>)
    return apply(FnRealTrace(), below(a));
  else if constexpr (isNode<A, FnLocalInnerProduct>)
    return withOperation<FnLocalInnerProductReal>(a);
  else
    return apply(FnReal(), a);
}

// where(condition, a, b) is a at the sites where the condition holds, and b at the others. Both are computed
// everywhere; each argument may be a plain number.
template <class C, class A, class B>
requires(Operand<C> || Operand<A> || Operand<B>) WREN_INLINE auto where(const C& condition, const A& a, const B& b)
{
  // One field among the three arguments is enough to make the result a field.
  constexpr bool lattice = isLattice<C> || isLattice<A> || isLattice<B>;
  // Each value is wrapped with the type of the other one at hand, so that a plain number, as in
  // where(c, f, 0), can be fitted to its partner. FnWhere insists on equal number types. The
  // condition has no partner and is given its own type.
  return formula<lattice>(TrinaryNode{FnWhere(), leafBeside<C>(condition), leafBeside<B>(a), leafBeside<A>(b)});
}

// For spin vectors; the version with a row and a column is for spin matrices. Nothing is extracted
// here: the indices are stored in the operation and used when a site is computed.
template <Operand A> WREN_INLINE auto peekSpin(const A& a, int row) { return apply(FnPeekSpinVector{row}, a); }
template <Operand A> WREN_INLINE auto peekSpin(const A& a, int row, int column)
{
  return apply(FnPeekSpinMatrix{row, column}, a);
}
// Takes the chosen colour element in every spin component, so the spin structure of a is kept.
template <Operand A> WREN_INLINE auto peekColor(const A& a, int row) { return apply(FnPeekColorVector{row}, a); }
template <Operand A> WREN_INLINE auto peekColor(const A& a, int row, int column)
{
  return apply(FnPeekColorMatrix{row, column}, a);
}
#undef WREN_FUNCTION
#undef WREN_FUNCTION2

} // namespace Wren
