// Tables of gamma matrices and tensors, packing of quark fields, and staggered spin and taste operators.
#include "test_gauge.h"

#include "support/fatal_cases.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/diractodr.h"
#include "util/ferm/etensor.h"
#include "util/ferm/gamma5_herm_w.h"
#include "util/ferm/gammasgn_w.h"
#include "util/ferm/staggered_operators_s.h"
#include "util/ferm/symtensor.h"
#include "util/ferm/transf.h"

namespace {
// The lattice is set once for all tests, while the generator is seeded before each, so a test's
// random fields do not depend on which tests ran earlier.
class QuarkUtilities : public testing::Test
{
protected:
  static void SetUpTestSuite() { setLattice(); }
  void SetUp() override { RNG::setrn(11); }
};

SpinMatrix unitSpin() { return SpinMatrix(Real(1.0)); }
// The constant matrix is spread over the lattice to use its norm, so the result grows with the
// root of the volume. Bounds on it must allow for that, while an exact 0 stays 0.
double difference(const SpinMatrix& a, const SpinMatrix& b)
{
  return std::sqrt(toDouble(norm2(LatticeSpinMatrix(a - b))));
}

// The bits of n say which gamma matrices are in the product. Factors present in both n and m
// square to one, which leaves n ^ m up to a sign from reordering: n = 3 and m = 1 leave Gamma(2).
// The entries are 0, 1, -1, i or -i, so exact equality holds.
TEST_F(QuarkUtilities, SignsOfGammaProducts)
{
  for (int n = 0; n < 16; ++n)
    for (int m = 0; m < 16; ++m) {
      const SpinMatrix left = Gamma(n) * SpinMatrix(Gamma(m) * unitSpin());
      const SpinMatrix right = Real(double(gammaSgn(n, m))) * SpinMatrix(Gamma(n ^ m) * unitSpin());
      EXPECT_EQ(difference(left, right), 0) << n << " " << m;
    }
}

// In the Dirac basis gamma_t is diagonal with the upper two components positive.
TEST_F(QuarkUtilities, DiracBasis)
{
  const SpinMatrix U = DiracToDRMat();
  EXPECT_LT(difference(adj(U) * U, unitSpin()), 1e-13);
  // The change of basis is undone on the left by adj(U), which is the inverse because U was just
  // found to be unitary.
  const SpinMatrix gammaT = adj(U) * SpinMatrix(Gamma(8) * U);
  for (int i = 0; i < Ns; ++i)
    for (int j = 0; j < Ns; ++j) {
      const auto& z = gammaT.elem().elem(i, j).elem();
      EXPECT_NEAR(std::abs(z.real()), i == j ? 1 : 0, 1e-15);
      EXPECT_EQ(z.imag(), 0);
    }
}

// Conjugation and signs do not round, so applying the function twice must return the same bits.
// The last check makes sure that the function does more than copy its input.
TEST_F(QuarkUtilities, Gamma5HermitianConjugate)
{
  LatticePropagator q;
  gaussian(q);
  const LatticePropagator h = gamma5Herm(q);
  EXPECT_TRUE(sameBits(gamma5Herm(h), q));
  const LatticePropagator expected = Gamma(15) * LatticePropagator(adj(q) * Gamma(15));
  EXPECT_TRUE(sameBits(h, expected));
  EXPECT_GT(maxDifference(h, q), 0.1);
}

TEST_F(QuarkUtilities, Tensors)
{
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j)
      for (int k = 0; k < 3; ++k) {
        // The three indices are read as a number in base 3. The even orders 012, 120 and 201
        // become 5, 15 and 19, and the odd orders 102, 021 and 210 become 11, 7 and 21. Other
        // values have a repeated index and give 0.
        const int permutation = i * 9 + j * 3 + k;
        const int sign = permutation == 5 || permutation == 15 || permutation == 19   ? 1
                         : permutation == 11 || permutation == 7 || permutation == 21 ? -1
                                                                                      : 0;
        EXPECT_EQ(antiSymTensor3d(i, j, k), sign) << i << j << k;
        EXPECT_EQ(symTensor3d(i, j, k), sign * sign) << i << j << k;
      }
  // Row alpha holds the diagonal for that member; entries with j different from k vanish.
  const int diagonal[2][3] = {{1, -1, 0}, {0, 1, -1}};
  for (int alpha = 0; alpha < 2; ++alpha)
    for (int j = 0; j < 3; ++j)
      for (int k = 0; k < 3; ++k) EXPECT_EQ(ETensor3d(alpha, j, k), j == k ? diagonal[alpha][j] : 0);
}

FATAL_TEST(QuarkUtilities, ATensorHasThreeDimensions, "antiSymTensor3d: indices out of bounds: i,j,k=3 0 0")
{
  antiSymTensor3d(3, 0, 0);
}
FATAL_TEST(QuarkUtilities, TheDoubletHasTwoMembers, "ETensor3d: indices out of bounds: alpha,j,k=2 0 0")
{
  ETensor3d(2, 0, 0);
}
// One bad index among valid ones is enough, and the message repeats all three as passed.
FATAL_TEST(QuarkUtilities, NegativeIndicesAreOutOfBounds, "symTensor3d: indices out of bounds: i,j,k=0 -1 2")
{
  symTensor3d(0, -1, 2);
}

// A column is taken out, replaced by random numbers and put back. That the propagator then has its
// first bits again proves that neither FermToProp call touched another column.
template <class P, class F> void expectColumnsComeBack()
{
  P prop, copy;
  gaussian(prop);
  copy = prop;
  // The number of spin components follows from the sizes: 4 for a Wilson field and 1 for a
  // staggered one, where the loop over s runs once.
  constexpr int N =
      sizeof(typename OperandTraits<F>::Site) / sizeof(ColorVectorOf<Word<typename OperandTraits<F>::Site>>);
  for (int c = 0; c < Nc; ++c)
    for (int s = 0; s < N; ++s) {
      F column, changed, back;
      gaussian(changed);
      // The column keeps the first spin and colour index of the propagator, a and b, and fixes the
      // second ones at s and c.
      PropToFerm(prop, column, c, s);
      Layout::forEachSite([&](int i, const Coords&) {
        for (int a = 0; a < N; ++a)
          for (int b = 0; b < Nc; ++b)
            ASSERT_EQ(column.elem(i).elem(a).elem(b).imag(), prop.elem(i).elem(a, s).elem(b, c).imag());
      });
      FermToProp(changed, prop, c, s);
      PropToFerm(prop, back, c, s);
      EXPECT_TRUE(sameBits(back, changed));
      // Without this check a FermToProp that did nothing could pass the comparison after it.
      EXPECT_FALSE(sameBits(prop, copy));
      FermToProp(column, prop, c, s); // and nothing else was touched
      EXPECT_TRUE(sameBits(prop, copy));
    }
}

TEST_F(QuarkUtilities, ColumnsOfPropagators)
{
  expectColumnsComeBack<LatticePropagator, LatticeFermion>();
  expectColumnsComeBack<LatticeStaggeredPropagator, LatticeStaggeredFermion>();
  expectColumnsComeBack<LatticePropagatorF, LatticeFermionF>();
  expectColumnsComeBack<LatticeStaggeredPropagatorF, LatticeStaggeredFermionF>();

  LatticeColorVector v;
  LatticeFermion psi, before;
  gaussian(v);
  gaussian(psi);
  before = psi;
  // The colour vector fills spin component 2 and must leave the other three as they were.
  CvToFerm(v, psi, 2);
  for (int s = 0; s < Ns; ++s)
    EXPECT_TRUE(sameBits(LatticeColorVector(peekSpin(psi, s)), s == 2 ? v : LatticeColorVector(peekSpin(before, s))));

  LatticeStaggeredFermion chi, again;
  LatticeStaggeredPropagator q = zero;
  // Staggered fields have no spin, so these forms take the colour alone.
  CvToFerm(v, chi);
  FermToProp(chi, q, 1);
  PropToFerm(q, again, 1);
  EXPECT_TRUE(sameBits(again, chi));
}

// --- Staggered operators --------------------------------------------------------------------------------------------

using namespace StaggeredFlavorOperators;

LatticeStaggeredPropagator randomQuark()
{
  LatticeStaggeredPropagator q;
  gaussian(q);
  return q;
}

TEST_F(QuarkUtilities, SymmetricShiftsWithSigns)
{
  const Gauge u = randomGauge();
  const Quark src = randomQuark();
  for (int mu = 0; mu < Nd; ++mu) {
    // The forward term is u(x) q(x + mu). In the backward term the adjoint link is multiplied in
    // before the shift, so that link and quark both come from x - mu. The sum has no factor of one
    // half.
    Quark expected = u[mu] * shift(src, FORWARD, mu) + shift(adj(u[mu]) * src, BACKWARD, mu), dest, eta, zeta;
    SymShift(dest, src, u, mu);
    EXPECT_LT(maxDifference(dest, expected), 1e-14);
    EtaShift(eta, src, u, mu);
    ZetaShift(zeta, src, u, mu);
    Layout::forEachSite([&](int i, const Coords& x) {
      int below = 0, above = 0;
      // below sums the coordinates of directions before mu and above those after it, with mu
      // itself left out. For mu = 2 at (1,1,0,1) below is 2, so eta keeps the sign, and above is
      // 1, so zeta flips it.
      for (int nu = 0; nu < Nd; ++nu) (nu < mu ? below : above) += nu == mu ? 0 : x[nu];
      const double a = numbersOf(dest.elem(i))[7];
      ASSERT_NEAR(numbersOf(eta.elem(i))[7], below % 2 ? -a : a, 1e-14);
      ASSERT_NEAR(numbersOf(zeta.elem(i))[7], above % 2 ? -a : a, 1e-14);
    });
    // A copy is used because StaggeredZeta changes its argument in place and dest is needed again
    // further down.
    Quark other = dest;
    StaggeredZeta(other, mu);
    EXPECT_LT(maxDifference(other, zeta), 1e-14);
    SpinVector(other, src, u, mu);
    EXPECT_TRUE(sameBits(other, eta));
    SpinScalar(other, src, u);
    EXPECT_TRUE(sameBits(other, src));
    StaggeredEta(dest, mu);
    EXPECT_LT(maxDifference(dest, eta), 1e-14);
    // An empty list of directions leaves dest alone, so it still holds the eta result of the step
    // before.
    ZetaShift(dest, src, u, multi1d<int>());
    EXPECT_LT(maxDifference(dest, eta), 1e-14);
  }
}

// The shared shifts against the sums over all orders, term by term.
TEST_F(QuarkUtilities, TasteOperatorsAreSumsOverOrders)
{
  const Gauge u = randomGauge();
  const Quark src = randomQuark();
  using Shifts = void (*)(Quark&, const Quark&, const Gauge&, const multi1d<int>&);
  using One = void (*)(Quark&, const Quark&, const Gauge&);
  using Vector = void (*)(Quark&, const Quark&, const Gauge&, int);
  using Tensor = void (*)(Quark&, const Quark&, const Gauge&, int, int);
  // Both families obey the same rules and differ in the shift they are built from, so one loop
  // tests them through function pointers.
  const struct
  {
    Shifts shifts;
    Tensor tensor;
    Vector axial;
    One pseudo;
  } families[] = {{ZetaShift, FlavorTensor, FlavorAxialVector, FlavorPseudoScalar},
                  {EtaShift, SpinTensor, SpinAxialVector, SpinPseudoScalar}};
  for (const auto& [shifts, tensor, axial, pseudo] : families) {
    Quark all24 = zero, dest, term;
    multi1d<Quark> beginning(Nd);
    beginning = zero;
    for (int k = 0; k < 24; ++k) {
      const multi1d<int> order = AntiSymmetricTensor4D::eps_indx(k);
      shifts(term, src, u, order);
      term *= AntiSymmetricTensor4D::eps_sign(k);
      all24 += term;
      // Six of the 24 orders begin with a given direction, which is why the axial operator is
      // compared with a sixth of this sum and the pseudoscalar with a 24th of the whole.
      beginning[order[0]] += term;
    }
    pseudo(dest, src, u);
    EXPECT_LT(maxDifference(dest, Quark(Real(1 / 24.0) * all24)), 1e-13);
    for (int mu = 0; mu < Nd; ++mu) {
      axial(dest, src, u, mu);
      EXPECT_LT(maxDifference(dest, Quark(Real(1 / 6.0) * beginning[mu])), 1e-13);
      // For mu equal to nu the two orders are the same, so the tensor must vanish.
      for (int nu = 0; nu < Nd; ++nu) {
        multi1d<int> order(2);
        order[0] = mu, order[1] = nu;
        Quark one, other;
        shifts(one, src, u, order);
        std::swap(order[0], order[1]);
        shifts(other, src, u, order);
        tensor(dest, src, u, mu, nu);
        EXPECT_LT(maxDifference(dest, Quark(0.5 * (one - other))), 1e-13);
      }
    }
  }
}

// Links turn as g(x) u(x) adj(g(x + mu)) and quarks as g(x) q(x). Along a path of links the inner
// factors cancel, so turning the input must equal turning the result, g times a.
TEST_F(QuarkUtilities, TasteOperatorsFollowTheGauge)
{
  const Gauge u = randomGauge();
  const LatticeColorMatrix g = randomSU3();
  Gauge turned(Nd);
  for (int mu = 0; mu < Nd; ++mu)
    turned[mu] = g * LatticeColorMatrix(u[mu] * adj(LatticeColorMatrix(shift(g, FORWARD, mu))));
  const Quark src = randomQuark(), turnedSrc = g * src;
  Quark a, b;
  FlavorPseudoScalar(a, src, u);
  FlavorPseudoScalar(b, turnedSrc, turned);
  EXPECT_LT(maxDifference(Quark(g * a), b), 1e-12);
  FlavorAxialVector(a, src, u, 2);
  FlavorAxialVector(b, turnedSrc, turned, 2);
  EXPECT_LT(maxDifference(Quark(g * a), b), 1e-12);
}

TEST_F(QuarkUtilities, OrdersOfFourDirections)
{
  // The first entry is the number of the order and the rest its directions. The numbering is not
  // that of a dictionary, which would have 1 0 3 2 at place 7, so code that stores these numbers
  // depends on this table. The signs follow from counting swaps: 1 3 0 2 has three pairs out of
  // order and gives -1.
  const int rows[][5] = {{0, 0, 1, 2, 3}, {7, 1, 3, 0, 2}, {9, 1, 3, 2, 0}, {12, 2, 1, 0, 3}, {23, 3, 2, 1, 0}};
  const double signs[] = {1, -1, 1, -1, 1};
  for (int n = 0; n < 5; ++n) {
    const multi1d<int> order = AntiSymmetricTensor4D::eps_indx(rows[n][0]);
    for (int k = 0; k < Nd; ++k) EXPECT_EQ(order[k], rows[n][k + 1]);
    EXPECT_EQ(toDouble(AntiSymmetricTensor4D::eps_sign(rows[n][0])), signs[n]);
  }
}
} // namespace
