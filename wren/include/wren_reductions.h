// Sums over the lattice: every node ends with the same value. Collective.
#pragma once

#include "wren_parscalar_specific.h"
#include "wren_types.h"

#include <algorithm>

namespace Wren {

// --- What a reduction gives: a constant, whatever the formula ---

struct FnSum;
struct FnSumMulti;
struct FnNorm2;
struct FnInnerProduct;
struct FnInnerProductReal;

template <Operand A> struct OperationReturn<FnSum, A>
{
  using Type_t = OScalar<SiteOf<A>>;
};
template <Operand A> struct OperationReturn<FnSumMulti, A>
{
  using Type_t = multi1d<OScalar<SiteOf<A>>>;
};
template <Operand A> struct OperationReturn<FnNorm2, A>
{
  using Type_t = Real;
};
template <Operand A, Operand B> struct OperationReturn<FnInnerProduct, A, B>
{
  using Type_t = Complex;
};
template <Operand A, Operand B> struct OperationReturn<FnInnerProductReal, A, B>
{
  using Type_t = Real;
};
template <class Op, class... A> using Reduced = typename OperationReturn<Op, A...>::Type_t;

namespace Internal {

// Replaces each of n site values by its sum over all nodes.
template <SiteValue S> void globalSum(S* values, int n)
{
  if constexpr (std::is_same_v<Word<S>, double>)
    globalSumArray(numbersOf(*values), n * numbers<S>);
  else
    for (int i = 0; i < n; ++i)
      for (int k = 0; k < numbers<S>; ++k) {
        if constexpr (std::is_same_v<Word<S>, int>)
          Skua_sum_int(&numbersOf(values[i])[k]);
        else
          Skua_sum_float(&numbersOf(values[i])[k]);
      }
}

// The sum of value(i) for i from first to last. Values of up to 64 bytes are added up in eight partial sums, so that no
// addition waits for the one before.
template <class F> auto sumOfSites(int first, int last, F value)
{
  using S = std::remove_cvref_t<decltype(value(0))>;
  constexpr int chains = sizeof(S) <= 64 ? 8 : 1;
  S chain[chains];
  for (S& c : chain) zero_rep(c);
  int i = first;
  for (; i + chains - 1 <= last; i += chains)
    for (int c = 0; c < chains; ++c) chain[c] = chain[c] + value(i + c);
  for (; i <= last; ++i) chain[0] = chain[0] + value(i);
  for (int c = 1; c < chains; ++c) chain[0] = chain[0] + chain[c];
  return chain[0];
}

// The real and the imaginary part of an inner product.
struct Dot
{
  double re, im;
};
double dot(const double* x, const double* y, long n);
Dot complexDot(const double* x, const double* y, long n); // conj(x) y

template <class T>
concept DoubleSite = std::is_same_v < Word<T>,
double > ;

template <class T> const double* doublesOf(const OLattice<T>& a, const Subset& s)
{
  return numbersOf(a.elem(s.start()));
}
template <class T> long doublesOn(const Subset& s) { return std::max(0L, long(s.end()) - s.start() + 1) * numbers<T>; }

} // namespace Internal

template <LatticeOperand A> auto sum(const A& a, const Subset& s)
{
  const auto f = CreateLeaf<A>::make(a);
  auto total = [&] {
    if (s.hasOrderedRep()) return Internal::sumOfSites(s.start(), s.end(), [&f](int i) { return valueAt(f, i); });
    const int* const sites = s.siteTable()->begin();
    return Internal::sumOfSites(0, s.numSiteTable() - 1, [&f, sites](int j) { return valueAt(f, sites[j]); });
  }();
  Internal::globalSum(&total, 1);
  return Reduced<FnSum, A>(total);
}
template <LatticeOperand A> auto sum(const A& a) { return sum(a, all); }
template <ConstantOperand A> auto sum(const A& a) { return Reduced<FnSum, A>(a); }

// Sums a field or a formula over each subset of a set, for instance over each time slice.
template <LatticeOperand A> auto sumMulti(const A& a, const Set& set)
{
  const auto f = CreateLeaf<A>::make(a);
  Reduced<FnSumMulti, A> total(set.numSubsets());
  total = zero;
  const int* const color = set.latticeColoring().begin();
  const int V = Layout::sitesOnNode();
  for (int i = 0; i < V; ++i) {
    SiteOf<A>& t = total[color[i]].elem();
    t = t + valueAt(f, i);
  }
  if (total.size() > 0) Internal::globalSum(&total[0].elem(), total.size());
  return total;
}

// --- Norms and inner products: fields on a run of sites are one pass over their doubles ---

template <LatticeOperand A> auto norm2(const A& a, const Subset& s = all)
{
  return Reduced<FnNorm2, A>(sum(localNorm2(a), s));
}
template <Internal::DoubleSite T> Real norm2(const OLattice<T>& a, const Subset& s = all)
{
  return innerProductReal(a, a, s);
}

template <LatticeOperand A, LatticeOperand B> auto innerProductReal(const A& a, const B& b, const Subset& s = all)
{
  return Reduced<FnInnerProductReal, A, B>(sum(localInnerProductReal(a, b), s));
}
template <Internal::DoubleSite T>
Real innerProductReal(const OLattice<T>& a, const OLattice<T>& b, const Subset& s = all)
{
  using namespace Internal;
  if (!s.hasOrderedRep()) return sum(localInnerProductReal(a, b), s);
  double total = dot(doublesOf(a, s), doublesOf(b, s), doublesOn<T>(s));
  globalSumArray(&total, 1);
  return total;
}

template <LatticeOperand A, LatticeOperand B> auto innerProduct(const A& a, const B& b, const Subset& s = all)
{
  return Reduced<FnInnerProduct, A, B>(sum(localInnerProduct(a, b), s));
}
template <Internal::DoubleSite T>
Complex innerProduct(const OLattice<T>& a, const OLattice<T>& b, const Subset& s = all)
{
  using namespace Internal;
  if (!isComplex<T> || !s.hasOrderedRep()) return sum(localInnerProduct(a, b), s);
  Dot total = complexDot(doublesOf(a, s), doublesOf(b, s), doublesOn<T>(s));
  globalSumArray(&total.re, 2);
  return cmplx(Real(total.re), Real(total.im));
}

// The real part of the inner product of two five-dimensional fields, which are arrays of fields.
template <class T>
Real innerProductReal(const multi1d<OLattice<T>>& a, const multi1d<OLattice<T>>& b, const Subset& s = all)
{
  using namespace Internal;
  double total = 0;
  for (int n = 0; n < a.size(); ++n)
    if (s.hasOrderedRep())
      total += dot(doublesOf(a[n], s), doublesOf(b[n], s), doublesOn<T>(s));
    else
      for (const int i : *s.siteTable()) total += dot(numbersOf(a[n].elem(i)), numbersOf(b[n].elem(i)), numbers<T>);
  globalSumArray(&total, 1);
  return total;
}
template <class T> Real norm2(const multi1d<OLattice<T>>& a, const Subset& s = all)
{
  return innerProductReal(a, a, s);
}

} // namespace Wren
