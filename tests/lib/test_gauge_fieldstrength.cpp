// The field strength against closed forms and its definition; shifts of link fields; staggered signs.
#include "test_gauge.h"

#include "util/gauge/mesfield.h"
#include "util/gauge/shift2.h"
#include "util/gauge/stag_phases_s.h"

#include <optional>
#include <vector>

namespace {
// Compares mesField with its definition written in shifts, with a constant flux and with a pure
// gauge, then checks that its bits don't depend on the node grid. The remaining tests cover shift2
// and the staggered signs. The lattice is made once for the suite, while the generator is seeded
// before each test, so the random fields don't depend on which tests ran before.
class FieldStrength : public testing::Test
{
protected:
  static void SetUpTestSuite() { setLattice(); }
  void SetUp() override { RNG::setrn(11); }
};

LatticeColorMatrix shifted(const LatticeColorMatrix& f, int isign, int mu) { return shift(f, isign, mu); }

// Planes in the order of the result.
template <class F> void forEachPlane(F f)
{
  // k counts the planes (0,1), (0,2), (0,3), (1,2), (1,3), (2,3) as 0 to 5.
  int k = 0;
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = mu + 1; nu < Nd; ++nu) f(k++, mu, nu);
}

TEST_F(FieldStrength, IsTheSumOfFourLeaves)
{
  const multi1d<LatticeColorMatrix> u = randomGauge();
  // Two is the wrong size on purpose: mesField has to resize the result to the six planes.
  multi1d<LatticeColorMatrix> f(2);
  mesField(f, u);
  ASSERT_EQ(f.size(), 6);
  forEachPlane([&](int k, int mu, int nu) {
    const LatticeColorMatrix &U = u[mu], &V = u[nu];
    // The two ways from x to the opposite corner, mu first and nu first; one times the adjoint of
    // the other is the plaquette at x.
    const LatticeColorMatrix uv = U * shifted(V, 1, mu), vu = V * shifted(U, 1, nu);
    LatticeColorMatrix q = uv * adj(vu);
    // This loop starts and ends at the corner x+mu+nu, so shifting it back along both directions
    // gives the leaf on the far side of x.
    q += shifted(shifted(adj(vu) * uv, -1, nu), -1, mu);
    // Two paths from x+nu to x+mu, by the opposite corner and by x. Their products close at x+nu
    // or at x+mu, so each needs one shift back.
    const LatticeColorMatrix far = shifted(U, 1, nu) * adj(shifted(V, 1, mu)), here = adj(V) * U;
    q += shifted(here * adj(far), -1, nu);
    q += shifted(adj(far) * here, -1, mu);
    // The mean of four leaves, times one half for the antihermitian part, makes 1/8.
    const LatticeColorMatrix expected = 0.125 * (q - adj(q));
    EXPECT_LT(maxDifference(f[k], expected), 1e-14) << mu << nu;
  });
}

// U_1 = exp(i phi x_0): every plaquette of the plane (0,1) is exp(i phi), all others are 1.
TEST_F(FieldStrength, OfConstantFlux)
{
  // The quanta add up to zero, so the determinant is 1, and being whole they let the phase close
  // around the lattice. For L = 8 the angles are pi/4, pi/4 and -pi/2.
  const int L = Layout::lattSize()[0], quanta[] = {1, 1, -2};
  multi1d<LatticeColorMatrix> u(Nd), f;
  u = Real(1.0);
  LatticeColorMatrix expected = zero;
  for (int c = 0; c < Nc; ++c) {
    const double phi = twopi * quanta[c] / (L * 1.0);
    const LatticeReal angle = phi * Layout::latticeCoordinate(0);
    pokeColor(u[1], LatticeComplex(cmplx(cos(angle), sin(angle))), c, c);
    pokeColor(expected, LatticeComplex(cmplx(LatticeReal(zero), LatticeReal(Real(std::sin(phi))))), c, c);
  }
  mesField(f, u);
  EXPECT_LT(maxDifference(f[0], expected), 1e-14);
  for (int k = 1; k < 6; ++k) EXPECT_LT(toDouble(norm2(f[k])), 1e-24);
}

TEST_F(FieldStrength, VanishesForAPureGauge)
{
  const LatticeColorMatrix g = randomSU3();
  multi1d<LatticeColorMatrix> u(Nd), f;
  // Neighbouring factors of g cancel around every closed path, so each plaquette is 1.
  for (int mu = 0; mu < Nd; ++mu) u[mu] = g * adj(shifted(g, 1, mu));
  mesField(f, u);
  for (int k = 0; k < 6; ++k) EXPECT_LT(maxDifference(f[k], LatticeColorMatrix(zero)), 1e-14);
}

TEST_F(FieldStrength, IsTheSameOnEveryNodeGrid)
{
  std::optional<std::vector<std::array<double, 4>>> first;
  onEveryNodeGrid([&] {
    multi1d<LatticeColorMatrix> f;
    mesField(f, randomGauge());
    std::vector<std::array<double, 4>> bits;
    for (int k = 0; k < 6; ++k) bits.push_back(fingerprint(f[k]));
    // The first grid sets the reference. The generator is seeded anew for each grid, so the fields
    // are the same and the bits can be compared exactly.
    if (!first) first = bits;
    EXPECT_EQ(bits, *first);
  });
}

TEST_F(FieldStrength, LevelZeroShiftsByOneSite)
{
  const LatticeColorMatrix a = randomSU3();
  for (int mu = 0; mu < Nd; ++mu)
    for (const int isign : {-1, 1}) {
      EXPECT_TRUE(sameBits(shift2(a, isign, mu, 0), shifted(a, isign, mu)));
      // Level 1 shifts by two sites, the same as two single shifts.
      EXPECT_TRUE(sameBits(shift2(a, isign, mu, 1), shifted(shifted(a, isign, mu), isign, mu)));
    }
}

TEST_F(FieldStrength, StaggeredSigns)
{
  for (int mu = 0; mu < Nd; ++mu) {
    const LatticeInteger &alpha = StagPhases::alpha(mu), &beta = StagPhases::beta(mu);
    Layout::forEachSite([&](int i, const Coords& x) {
      int below = 0, above = 0;
      // Sums the coordinates before and after mu and leaves out x[mu]. For mu = 2 at (1,0,3,2),
      // below is 1 and above is 2, so alpha is -1 and beta is 1.
      for (int nu = 0; nu < Nd; ++nu) (nu < mu ? below : above) += nu == mu ? 0 : x[nu];
      ASSERT_EQ(numbersOf(alpha.elem(i))[0], below % 2 ? -1 : 1);
      ASSERT_EQ(numbersOf(beta.elem(i))[0], above % 2 ? -1 : 1);
    });
    // The same address again: the signs are handed out by reference, not built for each call.
    EXPECT_EQ(&StagPhases::alpha(mu), &alpha);
  }
}
} // namespace
