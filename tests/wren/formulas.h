// Formulas against the second arithmetic of site_reference.h: each is written once and computed by both.
#pragma once

#include "site_reference.h"
#include "wren.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

// --- What the users' functions mean there ---

namespace reference {

// The reference knows a gamma matrix by its number, which is found as the distance of the pointer
// from the start of gammaMatrices. The operand therefore has to point into that table.
inline Value operator*(const Wren::GammaType<4>& g, const Value& x)
{
  return gamma(g.matrix - Wren::gammaMatrices.data()) * x;
}
inline Value operator*(const Value& x, const Wren::GammaType<4>& g)
{
  return x * gamma(g.matrix - Wren::gammaMatrices.data());
}
inline Value operator*(const Wren::GammaConst<4, 15>&, const Value& x) { return gamma(15) * x; }

// The number is pasted into the names, so 0 gives spinProjectDir0Plus and its three companions. A
// formula can then call the same name with a field or with a reference value.
#define REFERENCE_PROJECTIONS(mu)                                                                                      \
  inline Value spinProjectDir##mu##Plus(const Value& x) { return spinProject(mu, 1, x); }                              \
  inline Value spinProjectDir##mu##Minus(const Value& x) { return spinProject(mu, -1, x); }                            \
  inline Value spinReconstructDir##mu##Plus(const Value& x) { return spinReconstruct(mu, 1, x); }                      \
  inline Value spinReconstructDir##mu##Minus(const Value& x) { return spinReconstruct(mu, -1, x); }
REFERENCE_PROJECTIONS(0)
REFERENCE_PROJECTIONS(1)
REFERENCE_PROJECTIONS(2)
REFERENCE_PROJECTIONS(3)
#undef REFERENCE_PROJECTIONS

} // namespace reference

namespace formulas {

using namespace Wren;

// --- A site value as a reference value, and its numbers ---

struct Extent
{
  int rows = 1, columns = 1;
};
// The number of components at one level of a site's nested type: a scalar is 1 x 1, a vector N x 1
// and a matrix N x N. valueOf() asks once for spin and once for colour.
template <class T> Extent extentOf(const PScalar<T>&) { return {}; }
template <class T, int N, template <class, int> class C> Extent extentOf(const PVector<T, N, C>&) { return {N, 1}; }
template <class T, int N, template <class, int> class C> Extent extentOf(const PMatrix<T, N, C>&) { return {N, N}; }

template <class S> reference::Value valueOf(const S& site)
{
  const auto spin = extentOf(site);
  const auto color = extentOf(typename S::Element());
  reference::Value v(spin.rows, spin.columns, color.rows, color.columns);
  // Two for complex components and one for real ones. With two, number 5 is added to the imaginary
  // part of component 5 / 2 = 2; with one, each number is the real part of its own component.
  const int parts = numbers<S> / v.size();
  for (int k = 0; k < numbers<S>; ++k)
    v.a[k / parts] += reference::Number(k % parts ? 0 : numbersOf(site)[k], k % parts ? numbersOf(site)[k] : 0);
  v.integer = std::is_integral_v<Word<S>>;
  return v;
}

// --- Operands: by name, as fields and as the values at one site ---

template <bool field> struct Operands
{
  // One list of members serves both arithmetics: with true each has its lattice or constant type,
  // with false each is a reference::Value.
  template <class T> using As = std::conditional_t<field, T, reference::Value>;
  As<LatticeColorMatrix> u, v, w;
  As<LatticeFermion> psi, chi, eta, phi;
  As<LatticeHalfFermion> h, g;
  As<LatticePropagator> p, q, r;
  As<LatticeColorVector> f, e;
  As<LatticeStaggeredFermion> sigma, tau;
  As<LatticeStaggeredPropagator> P, Q;
  As<LatticeSpinMatrix> M;
  As<LatticeComplex> c, d;
  As<LatticeReal> x, y; // from 0.1 to 0.9 and from 1.1 to 1.9
  As<LatticeInteger> k, l;
  As<LatticeBoolean> yes, no;
  As<LatticeColorMatrixF> uF;
  As<LatticePropagatorF> pF;
  As<LatticeStaggeredPropagatorF> PF;
  As<LatticeColorVectorF> fF;
  As<LatticeFermionF> psiF;
  As<LatticeStaggeredFermionF> sigmaF;
  As<Real> a, b, s;
  As<Complex> z;
  As<Integer> n, m;
  As<Boolean> sure;
  As<SpinMatrix> S, N;
  As<Fermion> psi0;
  As<Propagator> p0;
};
// Has to name all members of Operands in the order of their declaration, because structured
// bindings go by position. In Operands<false> all members have one type, so two exchanged names
// would still compile and stand for each other's values.
#define FORMULA_OPERANDS                                                                                               \
  u, v, w, psi, chi, eta, phi, h, g, p, q, r, f, e, sigma, tau, P, Q, M, c, d, x, y, k, l, yes, no, uF, pF, PF, fF,    \
      psiF, sigmaF, a, b, s, z, n, m, sure, S, N, psi0, p0

inline constexpr GammaConst<4, 15> gamma5;

const Operands<true>& fields();
const std::vector<Operands<false>>& values(); // by site

// --- The check ---

void expectClose(const reference::Value& computed, const reference::Value& expected, double precision,
                 const char* formula);

// The tolerance follows the word of the result, not those of the operands: a double result is held
// to 1e-13 even if the formula reads float fields.
template <class S> inline constexpr double precision = std::is_same_v<Word<S>, float> ? 1e-6 : 1e-13;

// Every site of all, of a checkerboard and of an unordered subset has the value; all others keep theirs.
template <class T, class Formula> void expectField(const char* text, const T& before, Formula formula)
{
  for (const Subset* subset : std::initializer_list<const Subset*>{&all, &rb[1], &mcb[5]}) {
    std::vector<bool> inside(Layout::sitesOnNode(), false);
    for (int i : *subset->siteTable()) inside[i] = true;

    // The formula writes through part into this copy, so the shared operands stay as they are for
    // the next check.
    T result = before;
    auto part = result[*subset];
    formula(part, fields());
    for (int i = 0; i < Layout::sitesOnNode(); ++i) {
      // Starts from the same old value as the field, which makes formulas such as t += a * y
      // comparable. Where the formula isn't applied, the old value itself is expected, with
      // precision 0.
      reference::Target site{valueOf(before.elem(i))};
      if (inside[i]) formula(site, values()[i]);
      expectClose(valueOf(result.elem(i)), site.now, inside[i] ? precision<SiteOf<T>> : 0, text);
      // An ASSERT inside expectClose() leaves only that function, so without this line a wrong
      // formula would report every site.
      if (testing::Test::HasFailure()) return;
    }
  }
}
// The result is passed by value, and its old value is read before the formula changes it. The
// operands of site 0 are enough for a formula of constants, which are the same at each site.
template <class T, class Formula> void expectConstant(const char* text, T result, Formula formula)
{
  reference::Target value{valueOf(result.elem())};
  formula(result, fields());
  formula(value, values()[0]);
  expectClose(valueOf(result.elem()), value.now, precision<SiteOf<T>>, text);
}

class Formulas : public testing::Test
{
protected:
  // Creates the layout before the first test body runs, since fields() does so at its first call.
  static void SetUpTestSuite() { fields(); }
};

// FIELD(x, t += a * y): the formula changes a copy t of the field x as the reference says; CONSTANT of a constant x.
#define FORMULA_CHECK(expect, start, ...)                                                                              \
  expect(#__VA_ARGS__, fields().start, [](auto& t, const auto& operands) {                                             \
    [[maybe_unused]] const auto& [FORMULA_OPERANDS] = operands;                                                        \
    __VA_ARGS__;                                                                                                       \
  });
// The formula is taken as variadic arguments, so it may contain commas, and its own text becomes
// the message of a failure.
#define FIELD(start, ...) FORMULA_CHECK(expectField, start, __VA_ARGS__)
#define CONSTANT(start, ...) FORMULA_CHECK(expectConstant, start, __VA_ARGS__)

} // namespace formulas
