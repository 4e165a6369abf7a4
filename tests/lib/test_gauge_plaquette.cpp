// Plaquettes and Polyakov loops against closed forms, against their definition, and on every node grid.
#include "test_gauge.h"

#include "meas/glue/mesplq.h"
#include "meas/glue/polylp.h"

#include <complex>
#include <optional>
#include <vector>

namespace {
using std::complex;

// The lattice is laid out once for the suite, while the generator is reseeded before each test, so
// the random fields of a test do not depend on which tests ran before it.
class Loops : public testing::Test
{
protected:
  static void SetUpTestSuite() { setLattice(); }
  void SetUp() override { RNG::setrn(11); }
};

// Each elem() peels off one nested level of the scalar type; the third reaches the plain complex
// number.
complex<double> number(const Complex& z)
{
  const auto& x = z.elem().elem().elem();
  return {x.real(), x.imag()};
}

// Everything that is measured, in one list.
std::vector<double> values(const multi1d<LatticeColorMatrix>& u)
{
  // The order is w, s, t, link, then for each mu its planes with nu < mu followed by the real and
  // imaginary part of its loop. That makes 4 + 6 + 8 = 18 numbers, and other tests address them by
  // index.
  Real w, s, t, link;
  multi2d<Real> plane;
  multi1d<Complex> loops;
  MesPlq(u, w, s, t, plane, link);
  polylp(u, loops);
  std::vector<double> v{toDouble(w), toDouble(s), toDouble(t), toDouble(link)};
  for (int mu = 0; mu < Nd; ++mu) {
    for (int nu = 0; nu < mu; ++nu) {
      v.push_back(toDouble(plane[mu][nu]));
      // The table of planes must be symmetric, so only one half goes into the list.
      EXPECT_EQ(toDouble(plane[nu][mu]), v.back());
    }
    v.push_back(number(loops[mu]).real());
    v.push_back(number(loops[mu]).imag());
  }
  return v;
}

// ASSERT_EQ returns from this function when the lengths differ, which keeps the loop from reading
// past the end of b; the calling test goes on.
void expectNear(const std::vector<double>& a, const std::vector<double>& b, double accuracy)
{
  ASSERT_EQ(a.size(), b.size());
  for (std::size_t k = 0; k < a.size(); ++k) EXPECT_NEAR(a[k], b[k], accuracy) << "value " << k;
}

TEST_F(Loops, AreTheMeansOfTheirDefinition)
{
  const multi1d<LatticeColorMatrix> u = randomGauge();
  const double V = Layout::vol();
  Real w, s, t, link;
  multi2d<Real> plane;
  MesPlq(u, w, s, t, plane, link);

  double space = 0, time = 0, links = 0;
  for (int mu = 0; mu < Nd; ++mu) {
    // 12 is 3 colours times 4 directions, so the sum over mu is the mean trace of a link, 1 on a
    // unit field.
    links += toDouble(sum(real(trace(u[mu])))) / (12 * V);
    for (int nu = 0; nu < mu; ++nu) {
      // a is the nu link at x + mu and b the mu link at x + nu, the two far sides of the square
      // that starts at x.
      const LatticeColorMatrix a = shift(u[nu], FORWARD, mu), b = shift(u[mu], FORWARD, nu);
      const LatticeColorMatrix loop = u[mu] * a * adj(b) * adj(u[nu]);
      const double p = toDouble(sum(real(trace(loop)))) / (3 * V);
      EXPECT_NEAR(toDouble(plane[mu][nu]), p, 1e-14);
      (mu == 3 ? time : space) += p / 3;
    }

    LatticeColorMatrix line = u[mu];
    // After the last step the line at x is u(x) u(x + mu) and so on, once around the lattice. The
    // trace does not depend on the starting point, so the mean over all sites equals the mean over
    // the transverse ones.
    for (int n = 1; n < Layout::lattSize()[mu]; ++n) line = u[mu] * LatticeColorMatrix(shift(line, FORWARD, mu));
    Complex loop;
    polylp(u, loop, mu);
    EXPECT_LT(std::abs(number(loop) - number(sum(trace(line))) / (3 * V)), 1e-14);
  }
  EXPECT_NEAR(toDouble(link), links, 1e-14);
  EXPECT_NEAR(toDouble(s), space, 1e-14);
  EXPECT_NEAR(toDouble(t), time, 1e-14);
  // Three planes contain direction 3 and three do not, so the mean of all six is half the sum of
  // the two means.
  EXPECT_NEAR(toDouble(w), (space + time) / 2, 1e-14);
}

TEST_F(Loops, AreExactlyOneOnTheUnitField)
{
  multi1d<LatticeColorMatrix> u(Nd);
  u = Real(1.0);
  std::vector<double> one(18, 1.0);
  // With the order in values(), mu = 0 fills slots 4 and 5, mu = 1 fills 6 to 8, mu = 2 fills 9 to
  // 12 and mu = 3 fills 13 to 17; the last slot of each group is an imaginary part.
  for (const int imaginary : {5, 8, 12, 17}) one[imaginary] = 0;
  EXPECT_EQ(values(u), one);
}

// Equal diagonal links in one direction: no flux, and a known phase around the lattice.
TEST_F(Loops, OfConstantDiagonalLinks)
{
  // The angles add up to zero, so the determinant is 1.
  const double angles[] = {0.3, -0.7, 0.4};
  LatticeColorMatrix d = zero;
  for (int c = 0; c < Nc; ++c)
    pokeColor(d, LatticeComplex(cmplx(Real(std::cos(angles[c])), Real(std::sin(angles[c])))), c, c);
  multi1d<LatticeColorMatrix> u(Nd);
  u = d;
  Real w, s, t, link;
  MesPlq(u, w, s, t, link);
  EXPECT_NEAR(toDouble(w), 1, 1e-14);
  multi1d<Complex> loops;
  polylp(u, loops);
  for (int mu = 0; mu < Nd; ++mu) {
    complex<double> expected = 0;
    // L equal links multiply the phase by L: an extent of 4 turns 0.3 into 1.2. The modulus 1/3
    // makes the sum over colours a mean.
    for (const double a : angles) expected += std::polar(1.0 / 3, a * Layout::lattSize()[mu]);
    EXPECT_LT(std::abs(number(loops[mu]) - expected), 1e-14);
  }
}

TEST_F(Loops, DoNotChangeWithTheGauge)
{
  const multi1d<LatticeColorMatrix> u = randomGauge();
  const LatticeColorMatrix g = randomSU3();
  multi1d<LatticeColorMatrix> turned(Nd);
  for (int mu = 0; mu < Nd; ++mu)
    turned[mu] = g * LatticeColorMatrix(u[mu] * adj(LatticeColorMatrix(shift(g, FORWARD, mu))));
  std::vector<double> a = values(u), b = values(turned);
  // Slot 3 is the mean link. Its change proves that the transformation did something; it is then
  // copied over so that the comparison covers the other 17 values.
  EXPECT_GT(std::abs(a[3] - b[3]), 1e-6); // the trace of a link alone does
  a[3] = b[3];
  expectNear(a, b, 1e-13);
}

TEST_F(Loops, AreTheSameOnEveryNodeGrid)
{
  std::optional<std::vector<double>> first;
  // The field is drawn anew inside the callback, on the grid in force; the first grid supplies the
  // reference.
  onEveryNodeGrid([&] {
    const std::vector<double> v = values(randomGauge());
    if (!first) first = v;
    expectNear(v, *first, 1e-13);
  });
}

TEST_F(Loops, WriteOneBlock)
{
  const multi1d<LatticeColorMatrix> u = randomGauge();
  XMLBufferWriter out;
  MesPlq(out, "Observables", u);

  Real w, s, t, link;
  multi2d<Real> plane;
  multi1d<Complex> loops;
  MesPlq(u, w, s, t, plane, link);
  polylp(u, loops);
  // The entries stand in the order in which the block must contain them: three means, six planes
  // and the link are children 1 to 10, and the loops share child 11.
  std::vector<std::pair<std::string, double>> expected = {
      {"w_plaq", toDouble(w)}, {"s_plaq", toDouble(s)}, {"t_plaq", toDouble(t)}};
  for (const auto& [mu, nu] : {std::pair(0, 1), {0, 2}, {1, 2}, {0, 3}, {1, 3}, {2, 3}})
    expected.emplace_back("plane_" + std::to_string(mu) + std::to_string(nu) + "_plaq", toDouble(plane[mu][nu]));
  expected.emplace_back("link", toDouble(link));
  for (int mu = 0; mu < Nd; ++mu) {
    // XPath counts from 1, hence mu + 1.
    const std::string elem = "pollp/elem[" + std::to_string(mu + 1) + "]/";
    expected.emplace_back(elem + "re", number(loops[mu]).real());
    expected.emplace_back(elem + "im", number(loops[mu]).imag());
  }

  XMLReader in(out);
  EXPECT_EQ(in.count("/Observables/*"), 11);
  EXPECT_EQ(in.count("/Observables/*[11]/*"), 4);
  for (std::size_t k = 0; k < expected.size(); ++k) {
    const auto& [path, value] = expected[k];
    double written;
    read(in, "/Observables/" + path, written);
    EXPECT_NEAR(written, value, 1e-14) << path;
    // The predicate pair checks position and name together, for the ten entries that are direct
    // children.
    if (k < 10) {
      EXPECT_EQ(in.count("/Observables/*[" + std::to_string(k + 1) + "][self::" + path + "]"), 1) << path;
    }
  }
}
} // namespace
