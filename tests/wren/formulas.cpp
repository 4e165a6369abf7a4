/*
 * Supplies the random operands of the formula checks and compares the results. The first call of
 * fields() creates the lattice and fills every operand, and values() then reads the same numbers
 * site by site into the second arithmetic. Both are built once and stay constant, so all checks
 * share them and a formula may change only its own copy.
 */
#include "formulas.h"

namespace formulas {
namespace {

// The seed is fixed, so the operands are the same in each run as long as the order of the draws is
// kept.
std::mt19937 random{11};
double uniform(double low, double high) { return std::uniform_real_distribution<double>(low, high)(random); }

template <class S> void fill(S& site)
{
  // Integers lie between -3 and 7: the remainder runs from 0 to 10 before 3 is taken off.
  for (int k = 0; k < numbers<S>; ++k) {
    if constexpr (std::is_same_v<Word<S>, bool>)
      numbersOf(site)[k] = random() % 2;
    else if constexpr (std::is_same_v<Word<S>, int>)
      numbersOf(site)[k] = int(random() % 11) - 3;
    else
      numbersOf(site)[k] = uniform(-1, 1);
  }
}
template <class T> void fill(OLattice<T>& field)
{
  for (int i = 0; i < Layout::sitesOnNode(); ++i) fill(field.elem(i));
}
template <class T> void fill(OScalar<T>& constant) { fill(constant.elem()); }

Operands<true> randomFields()
{
  multi1d<int> L(Nd);
  L = 4;
  Layout::setLattSize(L);
  Layout::create();

  Operands<true> operands;
  auto& [FORMULA_OPERANDS] = operands;
  [](auto&... each) { (fill(each), ...); }(FORMULA_OPERANDS);
  // Comes after the general fill, which would otherwise overwrite these narrower ranges with
  // numbers from -1 to 1.
  for (int i = 0; i < Layout::sitesOnNode(); ++i) {
    *numbersOf(x.elem(i)) = uniform(0.1, 0.9);
    *numbersOf(y.elem(i)) = uniform(1.1, 1.9);
  }
  a = 0.7;
  b = 1.3;
  s = 0.4;
  n = 2;
  m = -3;
  return operands;
}

template <class T> reference::Value at(const OLattice<T>& field, int i) { return valueOf(field.elem(i)); }
template <class T> reference::Value at(const OScalar<T>& constant, int) { return valueOf(constant.elem()); }

} // namespace

const Operands<true>& fields()
{
  static const Operands<true> operands = randomFields();
  return operands;
}

const std::vector<Operands<false>>& values()
{
  static const std::vector<Operands<false>> sites = [] {
    std::vector<Operands<false>> sites;
    const auto& [FORMULA_OPERANDS] = fields();
    for (int i = 0; i < Layout::sitesOnNode(); ++i)
      sites.push_back([i](const auto&... each) { return Operands<false>{at(each, i)...}; }(FORMULA_OPERANDS));
    return sites;
  }();
  return sites;
}

void expectClose(const reference::Value& computed, const reference::Value& expected, double precision,
                 const char* formula)
{
  ASSERT_EQ(computed.size(), expected.size()) << formula;
  // The tolerance grows with the largest finite component but doesn't fall below the precision
  // itself: components up to 50 at 1e-13 may differ by 5e-12. With precision 0 they have to be
  // equal.
  double size = 1;
  for (const auto& z : expected.a)
    if (std::isfinite(std::abs(z))) size = std::max(size, std::abs(z));
  for (int k = 0; k < computed.size(); ++k)
    ASSERT_LE(std::abs(computed.a[k] - expected.a[k]), precision * size)
        << formula << ", component " << k << ": " << computed.a[k] << " instead of " << expected.a[k];
}

} // namespace formulas
