// Matrices of SU(3) and of its algebra: reunitarisation, exponentials, SU(2) subgroups, projection.
#include "test_gauge.h"

#include "support/fatal_cases.h"
#include "util/gauge/eesu3.h"
#include "util/gauge/expmat.h"
#include "util/gauge/expsu3.h"
#include "util/gauge/su2extract.h"
#include "util/gauge/su3proj.h"
#include "util/gauge/sun_proj.h"
#include "util/gauge/sunfill.h"
#include "util/gauge/unit_check.h"

#include <complex>
#include <limits>
#include <numbers>
#include <optional>

namespace {
using std::numbers::pi;

// Every TEST_F starts from the same seed on the suite's lattice; the FATAL_TEST bodies call
// setLattice themselves.
class SU3 : public testing::Test
{
protected:
  static void SetUpTestSuite() { setLattice(); }
  void SetUp() override { RNG::setrn(11); }
};

LatticeColorMatrix unit() { return LatticeColorMatrix(Real(1.0)); }

// Nothing forces the result into SU(3): callers also pass algebra elements, scaled entries and
// NaN.
LatticeColorMatrix diagonal(std::complex<double> a, std::complex<double> b, std::complex<double> c)
{
  LatticeColorMatrix m = zero;
  const std::complex<double> d[] = {a, b, c};
  for (int i = 0; i < Nc; ++i) pokeColor(m, LatticeComplex(cmplx(Real(d[i].real()), Real(d[i].imag()))), i, i);
  return m;
}

// Sites of this node where u is not special unitary to the given accuracy.
int notInSU3(const LatticeColorMatrix& u, double accuracy)
{
  // The error of a site is the larger of |det m - 1| and the largest entry of m m^+ - 1. The count
  // is not summed over nodes.
  int count = 0;
  forEachSite(all, [&](int site) {
    std::complex<double> m[3][3];
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) {
        const auto& z = u.elem(site).elem().elem(i, j);
        m[i][j] = {z.real(), z.imag()};
      }
    double error =
        std::abs(m[0][0] * (m[1][1] * m[2][2] - m[1][2] * m[2][1]) - m[0][1] * (m[1][0] * m[2][2] - m[1][2] * m[2][0]) +
                 m[0][2] * (m[1][0] * m[2][1] - m[1][1] * m[2][0]) - 1.0);
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) {
        // Starting from -1 on the diagonal turns the accumulated product directly into the
        // deviation from the unit matrix.
        std::complex<double> product = i == j ? -1 : 0;
        for (int k = 0; k < 3; ++k) product += m[i][k] * std::conj(m[j][k]);
        error = std::max(error, std::abs(product));
      }
    // A NaN in any entry makes the determinant NaN, std::max keeps it as its first argument, and
    // the negated comparison then counts the site; error > accuracy would miss it.
    count += !(error <= accuracy);
  });
  return count;
}

TEST_F(SU3, ReunitarisationBringsEveryMatrixBackAndLeavesThoseOfTheGroup)
{
  LatticeColorMatrix u;
  gaussian(u);
  // This makes sure that the input is really outside the group, or the check after reunit would
  // prove nothing.
  EXPECT_GT(notInSU3(u, 0.1), 0);
  reunit(u);
  EXPECT_EQ(notInSU3(u, 1e-13), 0);

  LatticeColorMatrix again = u;
  // The start value -1 cannot be mistaken for a result, so the 0 below must have been written by
  // reunit.
  int numbad = -1;
  reunit(again, numbad, REUNIT_ABORT);
  EXPECT_EQ(numbad, 0);
  EXPECT_LT(maxDifference(again, u), 1e-14);
}

TEST_F(SU3, ReunitarisationWorksOnColumns)
{
  // The columns are (2,0,0), (7,3,0) and (0,0,5). Removing the first direction from the second
  // column leaves (0,3,0), and normalising gives the unit matrix. Working on rows would leave
  // 2/sqrt(53) in the corner instead of 1.
  LatticeColorMatrix u = diagonal(2, 3, 5);
  pokeColor(u, LatticeComplex(Real(7.0)), 0, 1); // the second column's share of the first drops out
  reunit(u);
  EXPECT_LT(maxDifference(u, unit()), 1e-15);
}

TEST_F(SU3, BadLinksAreMarkedAlsoWhereTheyAreNoNumbers)
{
  const double nan = std::numeric_limits<double>::quiet_NaN();
  // Minus the unit is unitary but has determinant -1, so it tests the determinant alone. The two
  // cases around 1e-5 bracket the tolerance from both sides.
  struct
  {
    const char* what;
    LatticeColorMatrix m;
    bool bad;
  } cases[] = {{"unit", unit(), false},
               {"minus unit", diagonal(-1, -1, -1), true},
               {"twice the unit", diagonal(2, 2, 2), true},
               {"just within", diagonal(1, 1, 1 + 0.9e-5), false},
               {"just outside", diagonal(1, 1, 1 + 1.1e-5), true},
               {"zero", diagonal(0, 0, 0), true},
               {"no number", diagonal(1, 1, nan), true}};
  for (auto& [what, m, isBad] : cases) {
    SCOPED_TRACE(what);
    const LatticeColorMatrix before = m;
    LatticeBoolean bad = false;
    // The odd sites are marked beforehand, and the call is limited to the even ones; a mark that
    // disappears on an odd site shows that the call strayed outside its subset.
    bad[odd] = true;
    int numbad = -1;
    reunit(m, bad, numbad, REUNIT_LABEL, even);
    // The number is global and covers the even half of the lattice.
    EXPECT_EQ(numbad, isBad ? Layout::vol() / 2 : 0);
    // The first half of a node's sites are the even ones here: they carry the verdict, the second
    // half the mark set above.
    forEachSite(all,
                [&](int i) { EXPECT_EQ(numbersOf(bad.elem(i))[0], i < Layout::sitesOnNode() / 2 ? isBad : true); });
    // The comparison has to be by bits, as a NaN never equals itself.
    EXPECT_TRUE(sameBits(m, before, odd));
  }
  // The first two columns are already orthonormal and stay. The third follows from them: (-1)(-1)
  // = 1 in the last place, which gives determinant 1.
  LatticeColorMatrix minus = diagonal(-1, -1, -1);
  reunit(minus);
  EXPECT_LT(maxDifference(minus, diagonal(-1, -1, 1)), 1e-15);
}

FATAL_TEST(SU3, AGaugeFieldOutsideTheGroupEndsTheRun, "Unitarity violated")
{
  setLattice(4, 4, 4, 8);
  multi1d<LatticeColorMatrix> u(Nd);
  u = Real(1.0);
  unitarityCheck(u);
  // A single link in one direction on one node is doubled, so the check must look at every
  // direction and its verdict must reach all nodes.
  if (Layout::primaryNode()) u[2].elem(3) = scalar(scalar(RScalar(2.0))) * u[2].elem(3);
  unitarityCheck(u);
}

TEST_F(SU3, ProjectionOntoTheAlgebra)
{
  LatticeColorMatrix m, a, twice;
  gaussian(m);
  a = m;
  taproj(a);
  // Three properties are tested in turn: the result is anti-Hermitian, it is traceless, and a
  // second projection changes nothing.
  EXPECT_LT(maxDifference(a, LatticeColorMatrix(-adj(a))), 1e-15);
  EXPECT_LT(toDouble(norm2(trace(a))), 1e-24);
  twice = a;
  taproj(twice);
  EXPECT_LT(maxDifference(twice, a), 1e-15);

  LatticeColorMatrix rest = m - a; // Hermitian but for its trace
  // taproj takes out the anti-Hermitian part without its trace, so m - a still holds i Im tr(m) /
  // 3 on the diagonal. Once that is gone the rest must be Hermitian, which would fail if a had the
  // wrong scale.
  rest -= LatticeColorMatrix(cmplx(LatticeReal(zero), LatticeReal(imag(trace(m)) / 3.0)));
  EXPECT_LT(maxDifference(rest, LatticeColorMatrix(adj(rest))), 1e-14);
}

// exp(g diag(i a, i b, -i(a + b)) g^+) with g from SU(3): every exponential against the diagonalised matrix.
TEST_F(SU3, ExponentialsAgreeWithTheDiagonalisedMatrix)
{
  // The third eigenvalue is -(a + b), so a case can be degenerate without a = b: -0.99 and 1.98
  // give -0.99 again. Others are nearly degenerate, or zero. If powers up to the twelfth are kept,
  // the first one left out is 0.6^13 / 13!, about 2e-13, for a = b = 0.3, but about 1e-6 for 1.0
  // and 0.99.
  const struct
  {
    double a, b;
    bool series; // within reach of twelve terms
  } cases[] = {{0, 0, true},       {0.3, -0.2, true},   {0.3, 0.3, true},        {-0.3, -0.3, true},
               {0.4, -0.5, true},  {1e-3, 2e-3, true},  {0.01, -0.01, true},     {0.0099, 0.0001, true},
               {1e-9, 1e-9, true}, {1.0, 0.99, false},  {-0.99, 1.98, false},    {2.0, -0.7, false},
               {2.0, 2.0, false},  {-1.1, -1.1, false}, {pi / 6, pi / 6, false}, {3.0, 3.0 + 1e-8, false},
               {0.05, 0.0, true},  {0.07, -0.03, true}, {-pi / 2, pi / 6, false}};
  const LatticeColorMatrix g = randomSU3();
  for (const auto& [a, b, series] : cases) {
    SCOPED_TRACE(testing::Message() << a << " " << b);
    using namespace std::complex_literals;
    // The rotation by g fills the off-diagonal entries, so the routines cannot profit from a
    // diagonal input.
    const LatticeColorMatrix A = g * LatticeColorMatrix(diagonal(1i * a, 1i * b, -1i * (a + b)) * adj(g));
    const LatticeColorMatrix exact =
        g * LatticeColorMatrix(diagonal(std::exp(1i * a), std::exp(1i * b), std::exp(-1i * (a + b))) * adj(g));
    // The routines overwrite their argument, so m is loaded with A again before each of them.
    LatticeColorMatrix m = A;
    eesu3(m);
    EXPECT_LT(maxDifference(m, exact), 1e-14) << "closed form";
    if (!series) continue;
    m = A;
    expm12(m);
    EXPECT_LT(maxDifference(m, exact), 1e-12) << "expm12";
    m = A;
    expsu3(m, REUNIT_PLAIN);
    EXPECT_LT(maxDifference(m, exact), 1e-12) << "expsu3";
    m = A;
    expmat(m, EXPMAT_SERIES);
    EXPECT_LT(maxDifference(m, exact), 1e-12) << "expmat";
  }
}

// Diagonal links with two equal phases in every one of three places: the classical background's structure.
TEST_F(SU3, EqualEigenvaluesNeverLeaveTheClosedForm)
{
  for (int n = 1; n <= 2000; ++n) {
    // The angle runs in small steps up to 3.46, beyond pi. With two equal eigenvalues the
    // discriminant of the cubic equation is zero, and rounding may push it to either side, so many
    // values are tried.
    const double a = n * 0.00173;
    using namespace std::complex_literals;
    // The two matrices have the double eigenvalue at a and at -a, so their determinants have
    // opposite signs.
    LatticeColorMatrix m = diagonal(1i * a, 1i * a, -2i * a), minus = diagonal(-1i * a, 2i * a, -1i * a);
    eesu3(m);
    eesu3(minus);
    // The field is the same everywhere, so one site is enough.
    const auto &p = m.elem(0).elem(), &q = minus.elem(0).elem();
    ASSERT_NEAR(p.elem(0, 0).real(), std::cos(a), 1e-12) << a;
    ASSERT_NEAR(p.elem(2, 2).imag(), -std::sin(2 * a), 1e-12) << a;
    ASSERT_NEAR(q.elem(1, 1).imag(), std::sin(2 * a), 1e-12) << a;
  }
}

TEST_F(SU3, SeriesAgreeForLargeMatricesToo)
{
  LatticeColorMatrix a = randomAlgebra(0.7), b = a;
  expm12(a);
  expsu3(b, REUNIT_ABORT);
  EXPECT_LT(maxDifference(a, b), 1e-10);
  EXPECT_GT(notInSU3(a, 1e-10), 0); // or else the comparison says nothing about the last terms
}

FATAL_TEST(SU3, ASeriesThatLeftTheGroupEndsTheRun, "found some matrices violating unitarity")
{
  setLattice(4, 4, 4, 8);
  // At this scale the truncated series is far from unitary, whereas 0.7 in the test above is still
  // accepted.
  LatticeColorMatrix a = randomAlgebra(4);
  expmat(a, EXPMAT_SERIES);
}
FATAL_TEST(SU3, AnUnknownExponentialEndsTheRun, "unknown option")
{
  setLattice(4, 4, 4, 8);
  LatticeColorMatrix a = zero;
  // The cast produces an option that the switch over methods must reject.
  expmat(a, ExpMat_t(2));
}

TEST_F(SU3, SubgroupElementsFillAndComeBack)
{
  // The four components are not normalised; filling and extracting are linear and need no group
  // element.
  multi1d<LatticeReal> a(4), r(4);
  for (int k = 0; k < 4; ++k) random(a[k]);
  const int colors[3][2] = {{0, 1}, {1, 2}, {0, 2}};
  for (int index = 0; index < 3; ++index) {
    LatticeColorMatrix u = zero;
    sunFill(u, a, index, all);
    su2Extract(r, u, index, all);
    // Extraction adds the two matching entries of the 2x2 block, so each component returns
    // doubled. Doubling is exact in floating point, hence the comparison by bits.
    for (int k = 0; k < 4; ++k) EXPECT_TRUE(sameBits(r[k], LatticeReal(2.0 * a[k])));

    const auto [i, j] = colors[index];
    // The block is a0 + i (a1, a2, a3) times the Pauli matrices: a0 + i a3 in the corner and a2 +
    // i a1 beside it.
    EXPECT_TRUE(sameBits(LatticeComplex(peekColor(u, i, i)), LatticeComplex(cmplx(a[0], a[3]))));
    EXPECT_TRUE(sameBits(LatticeComplex(peekColor(u, i, j)), LatticeComplex(cmplx(a[2], a[1]))));
    // The colours add up to 3, so this is the one outside the subgroup: for the pair 0 and 2 it is
    // 1. Its diagonal entry must be 1 on every site.
    const int rest = 3 - i - j;
    EXPECT_EQ(toDouble(norm2(peekColor(u, rest, rest))), Layout::vol());

    // Starting again from zero makes any write to an even site visible.
    u = zero;
    sunFill(u, a, index, odd);
    EXPECT_EQ(toDouble(norm2(u, even)), 0);
  }
}

FATAL_TEST(SU3, ASubgroupThatDoesNotExistEndsTheRun, "Trouble with SU2 subgroup index")
{
  setLattice(4, 4, 4, 8);
  multi1d<LatticeReal> r(4);
  // Valid indices are 0, 1 and 2.
  su2Extract(r, LatticeColorMatrix(zero), 3, all);
}
FATAL_TEST(SU3, ComponentsNeedFourFields, "su2Extract: return result invalid size")
{
  setLattice(4, 4, 4, 8);
  // The index 3 is invalid as well, so the expected message also fixes that the size is checked
  // first.
  multi1d<LatticeReal> r(3);
  su2Extract(r, LatticeColorMatrix(zero), 3, all);
}

// No other element of the subgroup gives a larger trace: small turns to all sides lower it.
TEST_F(SU3, ASubgroupStepMaximisesTheTrace)
{
  LatticeColorMatrix w;
  gaussian(w);
  for (int index = 0; index < 3; ++index) {
    LatticeColorMatrix u = randomSU3();
    const LatticeReal before = real(trace(u * w));
    su3proj(u, w, index);
    const LatticeReal best = real(trace(u * w));
    // The sum counts the sites where the step lowered the trace; a small margin allows for
    // rounding where u was already nearly optimal.
    EXPECT_EQ(toInt(sum(where(best < before - 1e-13, Integer(1), 0))), 0);
    EXPECT_EQ(notInSU3(u, 1e-13), 0);
    for (int k = 1; k < 4; ++k)
      for (const double angle : {-1e-3, 1e-3}) {
        multi1d<LatticeReal> a(4);
        a = Real(0.0);
        // cos and sin keep the four components at length 1, so g is a true rotation about axis k.
        // At the maximum the linear term vanishes and the loss is of order angle^2 / 2 = 5e-7, far
        // above rounding, so no margin is needed.
        a[0] = Real(std::cos(angle));
        a[k] = Real(std::sin(angle));
        LatticeColorMatrix g;
        sunFill(g, a, index, all);
        const LatticeReal turned = real(trace(LatticeColorMatrix(g * u) * w));
        EXPECT_EQ(toInt(sum(where(turned > best, Integer(1), 0))), 0);
      }
  }
  LatticeColorMatrix u = randomSU3();
  const LatticeColorMatrix before = u;
  // With w = 0 every group element gives the same trace and there is no direction to normalise, so
  // u has to stay as it was, bit for bit.
  su3proj(u, LatticeColorMatrix(zero), 1);
  EXPECT_TRUE(sameBits(u, before));
}

TEST_F(SU3, ProjectionFindsTheGroupElement)
{
  // For M = P H with H positive, the closest element of U(3) is P; with det P = 1 it is that of SU(3).
  const LatticeColorMatrix P = randomSU3();
  // a a^+ has no negative eigenvalues, so adding the unit matrix makes H positive. The projection
  // maximises Re tr(v w), and v = P gives tr(P H P^+) = tr H.
  LatticeColorMatrix a = randomAlgebra(0.2), H;
  H = a * adj(a) + Real(1.0);
  const LatticeColorMatrix w = adj(LatticeColorMatrix(P * H));
  LatticeColorMatrix v = unit();
  sun_proj(w, v, Real(1e-15), 200, even);
  // Near the maximum the trace changes only with the square of the deviation, so the matrix is
  // known far less accurately than the trace.
  EXPECT_LT(maxDifference(v, P, even), 1e-6);
  EXPECT_TRUE(sameBits(v, unit(), odd));

  v = unit();
  // Neither an accuracy of 1 nor a limit of zero steps may alter v.
  sun_proj(w, v, Real(1.0), 100);
  sun_proj(w, v, Real(0.0), 0);
  EXPECT_TRUE(sameBits(v, unit()));
}

TEST_F(SU3, GeneratedFieldsAreTheSameOnEveryNodeGrid)
{
  std::optional<std::array<double, 4>> first;
  onEveryNodeGrid([&] {
    LatticeColorMatrix u = randomSU3();
    eesu3(u);
    // Here the fingerprints must agree exactly, unlike the measured averages, which get a
    // tolerance.
    const auto bits = fingerprint(u);
    if (!first) first = bits;
    EXPECT_EQ(bits, *first);
  });
}
} // namespace
