// Gamma matrices, projections and fused kernels: identities that hold to the last bit, or over all sixteen at once.
#include "formulas.h"

#include "support/fatal_cases.h"

#include <cstring>

namespace formulas {
namespace {

class Spin : public Formulas
{
};

// Compares bytes rather than values, so even 0 and -0 count as different. It relies on the sites
// lying one after another from elem(0).
template <class T> bool sameBits(const OLattice<T>& a, const OLattice<T>& b)
{
  return std::memcmp(&a.elem(0), &b.elem(0), sizeof(T) * Layout::sitesOnNode()) == 0;
}

// sum over n of Gamma(n) p adj(Gamma(n)) = 4 traceSpin(p): wrong for any wrong sign or place in the sixteen.
TEST_F(Spin, TheSixteenAreComplete)
{
  const LatticePropagator& p = fields().p;
  const SpinMatrix one = 1;
  LatticePropagator sum = zero;
  for (int n = 0; n < 16; ++n) {
    // Applying Gamma(n) to the unit matrix yields it as an ordinary matrix, which adj can take.
    const SpinMatrix gamma = Gamma(n) * one;
    sum += Gamma(n) * p * adj(gamma);
    // The square of each of the sixteen is plus or minus one, so it gives the same result from the
    // left as from the right. Gamma matrices only move numbers and change signs or swap real and
    // imaginary parts, so there is no rounding and the bits must agree.
    LatticePropagator squared = Gamma(n) * (Gamma(n) * p), right = p * Gamma(n) * Gamma(n);
    EXPECT_TRUE(sameBits(squared, right)) << n;
  }
  LatticePropagator expected = 4 * traceSpin(p) * one;
  // norm2 is a squared length, so 1e-26 allows a relative error of 1e-13.
  EXPECT_LT(toDouble(norm2(sum - expected)), 1e-26 * toDouble(norm2(expected)));
}

TEST_F(Spin, ReconstructionOfAProjectionIsOnePlusGammaToTheLastBit)
{
  const LatticeFermion& psi = fields().psi;
// A macro, because the direction is part of the function names. Direction mu belongs to bit mu of
// the gamma index: mu = 2 is compared with Gamma(4). The sums are turned into fields first, since
// sameBits needs stored sites.
#define EXPECT_ONE_PLUS_GAMMA(mu)                                                                                      \
  {                                                                                                                    \
    const LatticeFermion plus = spinReconstructDir##mu##Plus(spinProjectDir##mu##Plus(psi));                           \
    const LatticeFermion minus = spinReconstructDir##mu##Minus(spinProjectDir##mu##Minus(psi));                        \
    EXPECT_TRUE(sameBits(plus, LatticeFermion(psi + Gamma(1 << mu) * psi))) << mu;                                     \
    EXPECT_TRUE(sameBits(minus, LatticeFermion(psi - Gamma(1 << mu) * psi))) << mu;                                    \
  }
  EXPECT_ONE_PLUS_GAMMA(0)
  EXPECT_ONE_PLUS_GAMMA(1)
  EXPECT_ONE_PLUS_GAMMA(2)
  EXPECT_ONE_PLUS_GAMMA(3)
}

TEST_F(Spin, SiteFunctionsAreTheOnesOfFormulas)
{
  const auto& site = fields().p.elem(3);
  const LatticePropagator left = Gamma(13) * fields().p, right = fields().p * Gamma(13);
  // The site functions are held against the field expressions at one site, on each side of the
  // product.
  const auto siteLeft = Multiply_gamma13_arg(site), siteRight = Multiply_arg_gamma13(site);
  EXPECT_EQ(0, std::memcmp(&siteLeft, &left.elem(3), sizeof site));
  EXPECT_EQ(0, std::memcmp(&siteRight, &right.elem(3), sizeof site));
}

TEST_F(Spin, AChiralHalfLeavesTheOtherAlone)
{
  const auto& [FORMULA_OPERANDS] = fields();
  // Two spin components of three complex colours are 12 doubles. The upper pair comes first in a
  // site, the lower pair after it.
  constexpr std::size_t half = 12 * sizeof(double);
  LatticeFermion upper = psi, lower = psi;
  // Only odd sites are changed here, and only in the upper half.
  upper[rb[1]] -= a * chiralProjectPlus(chi);
  lower[mcb[5]] += chiralProjectMinus(chi);
  for (int i = 0; i < Layout::sitesOnNode(); ++i) {
    const double *before = numbersOf(psi.elem(i)), *up = numbersOf(upper.elem(i)), *low = numbersOf(lower.elem(i));
    EXPECT_EQ(0, std::memcmp(up + 12, before + 12, half));
    EXPECT_EQ(0, std::memcmp(low, before, half));
    // The upper half must differ on exactly the sites of rb[1], which run from its start to the
    // end of the node. This also shows that the update did something.
    EXPECT_EQ(i < rb[1].start(), 0 == std::memcmp(up, before, half));
  }
}

// Every kernel gives c x + d y with one pair of factors in the upper and one in the lower spin components.
TEST_F(Spin, FusedKernels)
{
  using C = std::complex<double>;
  using OneScalar = void (*)(double*, const double*, const double*, const double*, int);
  using TwoScalars = void (*)(double*, const double*, const double*, const double*, const double*, int);
  // Just one of the two function pointers is set in each entry. x[0] and y[0] are the expected
  // factors for the upper spin components, x[1] and y[1] those for the lower.
  struct Kernel
  {
    OneScalar one;
    TwoScalars two;
    C x[2], y[2];
    bool vectors = false; // counts colour vectors
  };
  // Kernels with a real factor are expected to use a[0] alone; vcaxpy3 takes both numbers as one
  // complex factor.
  const double a[2] = {0.7, -0.4}, b = 1.3;
  const C A = a[0], B = b, i(0, 1), c(a[0], a[1]);
  // Gives vscal the signature of the others by dropping y. Having no captures, the lambda converts
  // to a plain function pointer.
  const auto scale = [](double* z, const double* a, const double* x, const double*, int n) { vscal(z, a, x, n); };
  // For example, xpayz_ig5 should give x + i A y in the upper components and x - i A y in the
  // lower ones.
  const Kernel kernels[] = {
      {scale, nullptr, {A, A}, {0, 0}, true},         {vaxpy3, nullptr, {A, A}, {1, 1}, true},
      {vaxmy3, nullptr, {A, A}, {-1, -1}, true},      {vcaxpy3, nullptr, {c, c}, {1, 1}, true},
      {axmyz_g5ProjPlus, nullptr, {A, A}, {-1, 0}},   {xpayz_g5ProjPlus, nullptr, {1, 1}, {A, 0}},
      {xmayz_g5ProjPlus, nullptr, {1, 1}, {-A, 0}},   {xmayz_g5ProjMinus, nullptr, {1, 1}, {0, -A}},
      {xmayz_g5, nullptr, {1, 1}, {-A, A}},           {xpayz_ig5, nullptr, {1, 1}, {A * i, -A * i}},
      {xmayz_ig5, nullptr, {1, 1}, {-A * i, A * i}},  {nullptr, axpbyz_g5ProjPlus, {A, A}, {B, 0}},
      {nullptr, axpbyz_g5ProjMinus, {A, A}, {0, B}},  {nullptr, axmbyz_g5ProjPlus, {A, A}, {-B, 0}},
      {nullptr, axmbyz_g5ProjMinus, {A, A}, {0, -B}}, {nullptr, axpbyz_g5, {A, A}, {B, -B}},
      {nullptr, g5_axmbyz, {A, -A}, {-B, B}},         {nullptr, axpbyz_ig5, {A, A}, {B * i, -B * i}},
      {nullptr, axmbyz_ig5, {A, A}, {-B * i, B * i}},
  };

  constexpr int sites = 7;
  // The address of site 7 serves as the end of the range, so sites 0 to 6 are copied as 168
  // doubles.
  const std::vector<double> x(numbersOf(fields().psi.elem(0)), numbersOf(fields().psi.elem(sites)));
  const std::vector<double> y(numbersOf(fields().chi.elem(0)), numbersOf(fields().chi.elem(sites)));
  for (const Kernel& k : kernels) {
    SCOPED_TRACE(&k - kernels);
    // A site holds four colour vectors, so 7 sites are 28 of them.
    const int n = k.vectors ? 4 * sites : sites;
    const auto run = [&](std::vector<double>& z, const std::vector<double>& x, const std::vector<double>& y, int n) {
      if (k.one)
        k.one(z.data(), a, x.data(), y.data(), n);
      else
        k.two(z.data(), a, x.data(), &b, y.data(), n);
    };
    std::vector<double> z(24 * sites, 5), inX = x, inY = y;
    // A count of 0 must leave the output untouched, which the filling of fives shows.
    run(z, x, y, 0);
    EXPECT_EQ(z, std::vector<double>(24 * sites, 5));
    run(z, x, y, n);
    // The output may be the same array as x or as y, and the result must not change by a single
    // bit.
    run(inX, inX, y, n);
    run(inY, x, inY, n);
    EXPECT_EQ(z, inX);
    EXPECT_EQ(z, inY);
    for (int j = 0; j < 24 * sites; j += 2) {
      // Position within the site decides the half: j = 38 is number 14 of site 1, and 14 / 12 = 1
      // means the lower components.
      const int half = j % 24 / 12;
      const C expected = k.x[half] * C(x[j], x[j + 1]) + k.y[half] * C(y[j], y[j + 1]);
      ASSERT_LT(std::abs(C(z[j], z[j + 1]) - expected), 1e-14) << j;
    }
  }
}

FATAL_TEST(Spin, AGammaAboveTheSixteen, "gamma matrix 16 does not exist: the index runs from 0 to 15") { Gamma(16); }
FATAL_TEST(Spin, ANegativeGamma, "gamma matrix -1 does not exist") { GammaType<4>(-1); }

} // namespace
} // namespace formulas
