// Random fields, shifts in formulas and global sums.
#include "wren.h"

#include "support/fatal_cases.h"

#include <gtest/gtest.h>

#include <cstring>
#include <numbers>

using namespace Wren;

namespace {

multi1d<int> lattice(int x, int y, int z, int t)
{
  // Four extents are set, so this relies on Nd being 4.
  multi1d<int> L(Nd);
  L[0] = x, L[1] = y, L[2] = z, L[3] = t;
  return L;
}

class Fields : public testing::Test
{
protected:
  // The layout is made once for the suite, with 4 * 4 * 6 * 8 = 768 sites, and the tests below
  // build their fields on it.
  static void SetUpTestSuite()
  {
    Layout::setLattSize(lattice(4, 4, 6, 8));
    Layout::create();
  }
  // Every test starts from the same seed, so its random numbers do not depend on which tests ran
  // before.
  void SetUp() override { RNG::setrn(11); }
};

template <class T> bool sameBits(const OLattice<T>& a, const OLattice<T>& b)
{
  // Compares this node's sites byte for byte, so even 0 and -0 count as different.
  return std::memcmp(&a.elem(0), &b.elem(0), sizeof(T) * Layout::sitesOnNode()) == 0;
}

// The sequence from scratch: seed 11 times the multiplier, as often as the number's place says.
float numberAt(std::uint64_t draw, int component, const Coords& x)
{
  const auto& L = Layout::lattSize();
  // The place of a site in the whole lattice, with x[0] running fastest, independent of the node
  // that holds it.
  const std::uint64_t V = Layout::vol(), place = x[0] + L[0] * (x[1] + L[1] * (x[2] + L[2] * std::uint64_t(x[3])));
  // Consecutive components at a site lie V + 1 steps apart, here 769. The first number at the
  // origin takes 1 step, the second 770.
  const std::uint64_t steps = (V + 1) * (draw + component) + place + 1;
  std::uint64_t seed = 11;
  // The product may overflow 64 bits without harm, since 2^47 divides 2^64 and the remainder is
  // unaffected.
  for (std::uint64_t n = 0; n < steps; ++n) seed = seed * 0x4C65DA2C866D % (std::uint64_t(1) << 47);
  return RNG::seedToFloat(seed);
}

TEST_F(Fields, RandomNumbersFollowTheSiteNotTheNode)
{
  LatticeComplex z;
  random(z);
  LatticeReal r;
  random(r);
  Layout::forEachSite([&](int i, const Coords& x) {
    // Checks about one site in eleven, as each expected number is replayed from the seed.
    if ((x[0] + 3 * x[1] + 5 * x[2] + 7 * x[3]) % 11) return;
    EXPECT_EQ(z.elem(i).elem().elem().real(), numberAt(0, 0, x));
    EXPECT_EQ(z.elem(i).elem().elem().imag(), numberAt(0, 1, x));
    // The complex field used up two draws, so the real one starts at draw 2.
    EXPECT_EQ(r.elem(i).elem().elem().elem(), numberAt(2, 0, x));
    if (x == Coords{0, 0, 0, 0}) {
      // A fixed number guards against both computations changing together.
      EXPECT_EQ(z.elem(i).elem().elem().real(), 0.5654411315917969);
    }
  });
}

TEST_F(Fields, AFillOfASubsetAdvancesTheSeedLikeAWholeOne)
{
  LatticeFermion whole, part = zero;
  gaussian(whole);
  Seed after;
  // The seed after a full fill is the measure for the partial fills, which must skip the numbers
  // of sites they leave out.
  RNG::savern(after);
  for (const Subset* s : {static_cast<const Subset*>(&even), static_cast<const Subset*>(&mcb[5])}) {
    RNG::setrn(11);
    part = zero;
    gaussian(part, *s);
    Seed now;
    RNG::savern(now);
    EXPECT_TRUE(toBool(now == after));
    LatticeFermion expected = zero;
    expected[*s] = whole;
    EXPECT_TRUE(sameBits(part, expected));
  }
  // A fermion has 4 * 3 * 2 = 24 real numbers per site, each with mean square 1.
  EXPECT_NEAR(toDouble(norm2(whole)) / (24. * Layout::vol()), 1, 0.02);
}

TEST_F(Fields, SingleDrawsGoThroughTheNumbersOfAFill)
{
  LatticeFermion psi;
  random(psi);
  Seed after;
  RNG::savern(after);
  const auto seedOf = [](std::uint64_t n) { return Seed(scalar(PSeed<RScalar<int>>(n))); };
  // The multiplier to the power V + 1 leads from one component of a site to the next.
  const Seed stride = seedOf(RNG::power(RNG::ran_mult, Layout::vol() + 1));
  // The first number of a fill at the origin is one step after the seed, so skewed starts one
  // multiplication ahead.
  Seed seed = 11, skewed = seed * seedOf(RNG::ran_mult);
  for (int k = 0; k < 24; ++k) {
    const float number = RNG::sranf(seed, skewed, stride);
    if (Layout::primaryNode()) {
      EXPECT_EQ(number, numbersOf(psi.elem(0))[k]);
    }
  }
  // After 24 draws the seed has moved exactly as far as a whole fermion fill moves it.
  EXPECT_TRUE(toBool(seed == after));
}

TEST_F(Fields, SeedToFloat)
{
  EXPECT_EQ(RNG::seedToFloat(std::uint64_t(1) << 46), 0.5f);
  EXPECT_EQ(RNG::seedToFloat(0), 0.f);
  // The largest seed lies so close to the modulus that the float rounds to 1.
  EXPECT_EQ(RNG::seedToFloat((std::uint64_t(1) << 47) - 1), 1.f);
  // 1024 is 2^10, and three shifts by 12 bring it to 2^46, half of the modulus 2^47.
  const Seed half = Seed(1024) << 12 << 12 << 12;
  EXPECT_EQ(toDouble(seedToFloat(half)), 0.5);
  const LatticeSeed halves = half;
  EXPECT_EQ(toDouble(sum(LatticeReal(seedToFloat(halves)))), 0.5 * Layout::vol());
  // At least one bit is reported, also for zero and negative numbers; 65536 is 2^16 and needs 17.
  EXPECT_EQ(RNG::numbits(-5), 1);
  EXPECT_EQ(RNG::numbits(0), 1);
  EXPECT_EQ(RNG::numbits(3), 2);
  EXPECT_EQ(RNG::numbits(65536), 17);
}

TEST_F(Fields, AShiftOfAPlaneWaveIsItsPhase)
{
  for (int mu = 0; mu < Nd; ++mu) {
    // A whole period fits the lattice, so the phase relation also holds across the boundary.
    const double p = 2 * std::numbers::pi / Layout::lattSize()[mu];
    const LatticeReal px = p * Layout::latticeCoordinate(mu);
    const LatticeComplex wave = cmplx(cos(px), sin(px));
    const Complex phase = cmplx(Real(std::cos(p)), Real(std::sin(p)));
    EXPECT_LT(toDouble(norm2(shift(wave, FORWARD, mu) - phase * wave)), 1e-25);
    EXPECT_LT(toDouble(norm2(shift(wave, BACKWARD, mu) - conj(phase) * wave)), 1e-25);
  }
}

TEST_F(Fields, AShiftedFormulaIsTheFormulaOfShiftedFields)
{
  LatticeColorMatrix u;
  LatticeFermion psi;
  gaussian(u);
  gaussian(psi);
  for (int mu = 0; mu < Nd; ++mu) {
    const LatticeFermion a = shift(adj(u) * psi, BACKWARD, mu);
    const LatticeFermion b = adj(shift(u, BACKWARD, mu)) * shift(psi, BACKWARD, mu);
    // Bitwise equality is possible because both sides do the same arithmetic at the same source
    // site.
    EXPECT_TRUE(sameBits(a, b));
    const LatticeFermion back = shift(shift(psi, FORWARD, mu), BACKWARD, mu);
    EXPECT_TRUE(sameBits(back, psi));
  }
}

TEST_F(Fields, EveryKindOfMapMovesFieldsAndFormulas)
{
  LatticeColorMatrix u;
  gaussian(u);
  const NearestNeighborMapFunc next;
  const PackageArrayMapFunc inTime(next, 3);
  // The lattice is periodic: one step back from x = 0 is 3 with extent 4, and one step forward
  // from t = 7 is 0 with extent 8.
  EXPECT_EQ(toCoords(next(lattice(0, 1, 2, 3), BACKWARD, 0)), (Coords{3, 1, 2, 3}));
  EXPECT_EQ(toCoords(inTime(lattice(0, 1, 2, 7), FORWARD)), (Coords{0, 1, 2, 0}));

  Map one;
  BiDirectionalMap bothWays;
  ArrayMap everyDirection;
  // The same step in direction 3 is built as a one-way and a two-way map, and the array map holds
  // all directions. Each must agree with shift.
  one.make(inTime);
  bothWays.make(inTime);
  everyDirection.make(next);
  EXPECT_TRUE(sameBits(one(u), shift(u, FORWARD, 3)));
  EXPECT_TRUE(sameBits(bothWays(adj(u), BACKWARD), shift(adj(u), BACKWARD, 3)));
  EXPECT_TRUE(sameBits(everyDirection(u, 2), shift(u, FORWARD, 2)));
}

// Three sites: the doubles do not fill the chains of the sums.
TEST_F(Fields, ShortRunsOfSitesAreSummedLikeFormulas)
{
  LatticeColorVector a, b;
  gaussian(a);
  gaussian(b);
  const multi1d<int> table(3);
  OrderedSubset made, three;
  // Sites 5 to 7, both ends included. The second subset is made from the first and must behave
  // alike.
  made.make(5, 7, &table, 0);
  three.make(made);
  const Complex expected = sum(localInnerProduct(a, b), three);
  // Ensures that the imaginary part is large enough for a wrong sign in it to be noticed.
  EXPECT_GT(toDouble(fabs(imag(expected))), 1e-3);
  EXPECT_LT(toDouble(localNorm2(innerProduct(a, b, three) - expected)), 1e-24);
  EXPECT_LT(toDouble(localNorm2(innerProduct(a, 2.0 * b, three) - 2.0 * expected)), 1e-24);
  EXPECT_NEAR(toDouble(innerProductReal(a, b, three)), toDouble(real(expected)), 1e-12);
  EXPECT_EQ(toDouble(localNorm2(sum(expected) - expected)), 0) << "a constant is its own sum";
}

TEST_F(Fields, ConstantsOfMixedKinds)
{
  const Complex z = cmplx(Real(1), Real(2)), w = cmplx(Real(3), Real(-4));
  const auto is = [](const Complex& found, double re, double im) {
    return toDouble(localNorm2(found - cmplx(Real(re), Real(im)))) < 1e-30;
  };
  // (1 + 2i) / (3 - 4i) = (1 + 2i)(3 + 4i) / 25 = (-5 + 10i) / 25.
  EXPECT_TRUE(is(z / w, -0.2, 0.4));
  EXPECT_TRUE(is(z + Real(2), 3, 2));
  EXPECT_TRUE(is(z - 2, -1, 2));
  EXPECT_TRUE(is(z * Real(2), 2, 4));
  EXPECT_EQ(toDouble(RealF(Real(0.1))), 0.1f);
  Complex cleared = z;
  zero_rep(cleared);
  EXPECT_TRUE(is(cleared, 0, 0));
}

TEST_F(Fields, ColoursArePokedIntoEverySpinComponent)
{
  LatticeFermion psi, chi = zero;
  LatticePropagator p, q = zero;
  gaussian(psi);
  gaussian(p);
  for (int a = 0; a < Nc; ++a) {
    pokeColor(chi, peekColor(psi, a), a);
    for (int b = 0; b < Nc; ++b) pokeColor(q, peekColor(p, a, b), a, b);
  }
  EXPECT_TRUE(sameBits(chi, psi));
  EXPECT_TRUE(sameBits(q, p));
}

TEST_F(Fields, SumsOverSubsetsMakeUpTheWhole)
{
  LatticeFermion a, b;
  gaussian(a);
  gaussian(b);
  const Complex whole = innerProduct(a, b);
  // One sum per colour of the 32-way style colouring mcb; each must match the direct sum on that
  // subset, and together they must give the whole.
  const auto perColor = sumMulti(localInnerProduct(a, b), mcb);
  Complex total = zero;
  for (int c = 0; c < mcb.numSubsets(); ++c) {
    total += perColor[c];
    EXPECT_LT(toDouble(localNorm2(perColor[c] - innerProduct(a, b, mcb[c]))), 1e-18);
  }
  EXPECT_LT(toDouble(localNorm2(total - whole)), 1e-16);
  EXPECT_LT(toDouble(localNorm2(innerProduct(a, b, even) + innerProduct(a, b, odd) - whole)), 1e-16);
  EXPECT_LT(toDouble(localNorm2(conj(innerProduct(b, a)) - whole)), 1e-20);
  EXPECT_NEAR(toDouble(innerProductReal(a, b)), toDouble(real(whole)), 1e-9);
  EXPECT_NEAR(toDouble(sum(localNorm2(a), odd)), toDouble(norm2(a, odd)), 1e-8);

  multi1d<LatticeFermion> five(2);
  five[0] = a;
  five[1] = b;
  EXPECT_NEAR(toDouble(norm2(five, odd)), toDouble(norm2(a, odd)) + toDouble(norm2(b, odd)), 1e-8);

  const LatticeInteger one = 1;
  EXPECT_EQ(toInt(sum(one)), Layout::vol());
  // Of the 8 times only 6 and 7 exceed 5, a quarter of the sites.
  EXPECT_EQ(toInt(sum(where(Layout::latticeCoordinate(3) > 5, one, 0))), Layout::vol() / 4);
}

TEST_F(Fields, AssignmentOnASubsetLeavesTheRest)
{
  LatticeFermion a, b;
  gaussian(a);
  b = a;
  // The order matters: odd sites of colour 3 end at (1 + 2) * 3 = 9 times a, other odd sites at 3
  // times, even sites of colour 3 at 2 times, and other even sites at zero.
  b[even] = zero;
  b[mcb[3]] += 2.0 * a;
  b[odd] *= 3;
  Layout::forEachSite([&](int i, const Coords& x) {
    const int color = mcb.latticeColoring()[i];
    // Even sites come first in storage, so an index beyond even.end() is an odd site.
    const double factor = (color == 3 ? 2 : 0) + (even.end() < i ? 1 : 0);
    const double expected = factor * (even.end() < i ? 3 : 1) * a.elem(i).elem(2).elem(1).imag();
    EXPECT_DOUBLE_EQ(b.elem(i).elem(2).elem(1).imag(), expected) << x[0] << x[1] << x[2] << x[3];
  });
}

TEST_F(Fields, AssignmentsByName)
{
  Real x;
  // assign returns its target: (1 + 2) * 2 = 6, and the next line makes it 7 although a subset is
  // named.
  x.assign(Real(1) + 2) *= 2;
  evaluate(x, OpAddAssign(), Wren_identity(Real(1)), odd); // a constant has no sites
  LatticeReal f;
  f.assign(zero) += x;
  f[even].assign(2 * f);
  // Even sites hold 14 and odd sites 7, each on half of the volume.
  EXPECT_EQ(toDouble(sum(f)), (14 + 7) * Layout::vol() / 2);
}

TEST_F(Fields, IntegersTakeFractions)
{
  LatticeInteger k = 7;
  // The fraction must take part before rounding: 7 * 0.5 = 3.5 is cut to 3, whereas 0.5 cut first
  // would give 0.
  k *= 0.5;
  EXPECT_EQ(toInt(sum(k)), 3 * Layout::vol());
  // 0.5 * 3 + 2.6 = 4.1 becomes 4. Cutting the product to 1 in between would give 3.
  k = 0.5 * k + 2.6;
  EXPECT_EQ(toInt(sum(k)), 4 * Layout::vol());
  Integer n = 9;
  // 9 / 2.5 = 3.6 becomes 3; with the divisor cut to 2 it would be 4.
  n /= 2.5;
  EXPECT_EQ(toInt(n), 3);
}

TEST_F(Fields, InnerProductsOfRealFieldsHaveNoImaginaryPart)
{
  LatticeReal a, b;
  random(a);
  random(b);
  const double expected = toDouble(sum(a * b, odd));
  for (const Complex& z : {innerProduct(a, b, odd), sum(localInnerProduct(a, b), odd)}) {
    EXPECT_NEAR(toDouble(real(z)), expected, 1e-10);
    // Exactly zero, not merely small, both for the direct inner product and for the summed
    // formula.
    EXPECT_EQ(toDouble(imag(z)), 0);
  }
}

TEST_F(Fields, ScalarSiteValuesAreScaledInPlace)
{
  const Real two = 2, eight = 8;
  Real x = 3;
  Complex z = cmplx(Real(3), Real(4));
  // Works on the site values below the field level: 3 * 2 / 8 = 0.75, and the imaginary part 4 * 2
  // / 8 = 1.
  x.elem() *= two.elem();
  x.elem() /= eight.elem();
  z.elem() *= two.elem();
  z.elem() /= eight.elem();
  EXPECT_EQ(toDouble(x), 0.75);
  EXPECT_EQ(toDouble(real(z)), 0.75);
  EXPECT_EQ(toDouble(imag(z)), 1);
}

TEST_F(Fields, DivisionInPlaceIsExact)
{
  LatticeFermion psi;
  Complex z = cmplx(Real(49), Real(98));
  psi = zero;
  pokeSpin(psi, pokeColor(LatticeColorVector(zero), z, 2), 3);
  // Must be a true division: multiplying 49 by the rounded 1.0 / 49 gives slightly less than 1 in
  // double precision.
  psi /= 49;
  z /= 49;
  EXPECT_EQ(toDouble(real(z)), 1);
  EXPECT_EQ(toDouble(imag(z)), 2);
  // One colour of one spin is filled with 1 + 2i, so each site adds 1 + 4 = 5.
  EXPECT_EQ(toDouble(norm2(psi)), 5 * Layout::vol());
}

FATAL_TEST(Random, ASeedThatIsZeroModuloTheModulus, "gives no random numbers")
{
  Layout::setLattSize(lattice(4, 4, 4, 4));
  Layout::create();
  Seed seed = zero;
  // The last 12-bit piece starts at bit 36, so 2048 there is 2^47, the modulus itself. Such a seed
  // stays zero under every multiplication.
  seed.elem().elem().elem(3) = 2048;
  RNG::setrn(seed);
  LatticeReal r;
  random(r);
}

#ifndef __SANITIZE_ADDRESS__ // which ends the program itself
FATAL_TEST(Fields, NoMemory, "Allocation failed in OLattice alloc_mem")
{
  Layout::setLattSize(lattice(4, 4, 4, 4));
  Layout::create();
  // Asks for 2^50 bytes, far beyond what a machine can be expected to give.
  takeFieldMemory(std::size_t(1) << 50);
}
#endif

} // namespace

TEST_F(Fields, FormulasAreWalkedSiteBySite)
{
  LatticeComplex a;
  gaussian(a);
  const Complex s = cmplx(Real(0.0), Real(2.0));
  const auto value = forEach(a * s, EvalLeaf1(5), OpCombine()).elem().elem();
  // Multiplying by 2i turns re + i im into -2 im + 2i re, evaluated here at the single site 5.
  EXPECT_EQ(value.real(), -2 * a.elem(5).elem().elem().imag());
  EXPECT_EQ(value.imag(), 2 * a.elem(5).elem().elem().real());
  EXPECT_EQ(forEach(s * s, ElemLeaf(), OpCombine()).elem().elem().real(), -4);
  EXPECT_EQ(&forEach(CreateLeaf<LatticeComplex>::make(a), EvalLeaf1(5), OpCombine()), &a.elem(5)); // no copy
  // Checked while compiling: a constant times a field is a field, and a real plus a complex
  // constant is complex.
  static_assert(std::is_same_v<BinaryReturn<Real, LatticeFermion, OpMultiply>::Type_t, LatticeFermion>);
  static_assert(std::is_same_v<BinaryReturn<Real, Complex, OpAdd>::Type_t, Complex>);
}

TEST_F(Fields, TheIdentityOfAFormulaIsThatFormula)
{
  LatticeComplex a;
  gaussian(a);
  // The wrapped formula must store the same bits as the bare one.
  const LatticeComplex b = Wren_identity(a * Real(3)), c = a * Real(3);
  EXPECT_TRUE(sameBits(b, c));
}
