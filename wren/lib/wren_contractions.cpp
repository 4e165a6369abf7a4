/*
 * Contracts two propagators into one, over colour with the signed terms of a diquark and over one
 * spin index. For 13, 14 and 24 a single kernel sums over the first spin index of both arguments,
 * and a plain or transposed view decides which index of the propagator that is. 12 needs no such
 * sum, since it first traces its first argument over spin.
 */
#include "wren_contractions.h"

namespace Wren {
namespace {

using SpinRow = ComplexPack<4>; // one colour element for the four spins

// result(s, t) = sum over r of quarkContractXX(a(r, s), b(r, t)), all t at once: 18432 flops a site.
template <class A, class B> WREN_INLINE PropagatorSite contract(A a, B b)
{
  // Packs the four values of t together, so that one product below serves a whole spin row of the
  // result.
  SpinRow row[4][3][3] = {};
  for (int r = 0; r < 4; ++r)
    for (int l = 0; l < 3; ++l)
      for (int n = 0; n < 3; ++n)
        for (int t = 0; t < 4; ++t) row[r][l][n].set(t, b(r, t).elem(l, n));

  PropagatorSite result;
  for (int s = 0; s < 4; ++s)
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) {
        RowSum<SpinRow> sum;
        for (int r = 0; r < 4; ++r)
          diquarkTerms(
              i, j, [&](double sign, int k, int m, int l, int n) { sum.add(sign * a(r, s).elem(k, m), row[r][l][n]); });
        const SpinRow value = sum.value();
        for (int t = 0; t < 4; ++t) result.elem(s, t).elem(i, j) = value[t];
      }
  return result;
}

auto plain(const PropagatorSite& x)
{
  return [&x](int s, int t) -> auto& { return x.elem(s, t); };
}
// Swaps the spin indices only; the colour matrix inside keeps its order.
auto transposed(const PropagatorSite& x)
{
  return [&x](int s, int t) -> auto& { return x.elem(t, s); };
}

} // namespace

PropagatorSite quarkContract12(const PropagatorSite& a, const PropagatorSite& b)
{
  const auto quark = traceSpin(a).elem();
  return each([&quark](const auto& x) { return quarkContractXX(quark, x); }, b);
}
PropagatorSite quarkContract13(const PropagatorSite& a, const PropagatorSite& b)
{
  return contract(plain(a), plain(b));
}
PropagatorSite quarkContract14(const PropagatorSite& a, const PropagatorSite& b)
{
  return contract(plain(a), transposed(b));
}
PropagatorSite quarkContract24(const PropagatorSite& a, const PropagatorSite& b)
{
  return contract(transposed(a), transposed(b));
}

} // namespace Wren
