#include "wren_contractions.h"

namespace Wren {
namespace {

// Four complex numbers in vector registers: one colour element for the four spins side by side.
class SpinRow
{
  typedef double Four __attribute__((vector_size(64)));

public:
  SpinRow() = default;
  template <class F> WREN_INLINE explicit SpinRow(F element)
  {
    for (int s = 0; s < 4; ++s) {
      row[2 * s] = element(s).real();
      row[2 * s + 1] = element(s).imag();
    }
  }
  WREN_INLINE RComplex<double> operator[](int s) const { return {row[2 * s], row[2 * s + 1]}; }

  friend WREN_INLINE SpinRow operator+(SpinRow a, const SpinRow& b)
  {
    a.row += b.row;
    return a;
  }
  friend WREN_INLINE SpinRow operator*(double s, SpinRow a)
  {
    a.row *= s;
    return a;
  }
  friend WREN_INLINE SpinRow addTimesI(SpinRow a, const SpinRow& b)
  {
    a.row += __builtin_shufflevector(b.row, b.row, 1, 0, 3, 2, 5, 4, 7, 6) * Four{-1, 1, -1, 1, -1, 1, -1, 1};
    return a;
  }

private:
  Four row;
};

// result(s, t) = sum over r of quarkContractXX(a(r, s), b(r, t)), all t at once: 18432 flops a site.
template <class A, class B> WREN_INLINE PropagatorSite contract(A a, B b)
{
  SpinRow row[4][3][3];
  for (int r = 0; r < 4; ++r)
    for (int l = 0; l < 3; ++l)
      for (int n = 0; n < 3; ++n) row[r][l][n] = SpinRow([&](int t) { return b(r, t).elem(l, n); });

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
