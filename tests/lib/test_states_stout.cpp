// The stout kernel: exponentials on diagonal matrices, covariance, a step written out with shifts, forces by
// differences.
#include "test_gauge.h"

#include "util/gauge/eesu3.h"
#include "util/gauge/exp_coefficients.h"
#include "util/gauge/stout_utils.h"

#include <complex>

namespace {
using C = std::complex<double>;

C toStd(const RComplex<double>& z) { return {z.real(), z.imag()}; }

class Stout : public testing::Test
{
protected:
  static void SetUpTestSuite() { setLattice(4, 4, 6, 8); }
  void SetUp() override { RNG::setrn(11); }
};

// On Q = diag(q) the polynomial is exp(i q_k), and its derivatives along q + eps p give i p_k exp(i q_k).
TEST_F(Stout, CoefficientsOnDiagonalMatrices)
{
  // The entries add up to 0, so q + eps p stays traceless like q.
  const std::array<double, 3> p = {0.3, -1.1, 0.8};
  for (double size : {1e-6, 1e-3, 0.02, 0.0631, 0.0634, 0.3, 1.0, 2.5})
    for (double split : {0.0, 1e-9, 1e-3, 0.04, 0.3, 1.0, 1.7, 1.999999, 2.0, 3.0}) {
      // The entries add up to 0, and c0 = size^3 split (1 - split) is positive between split 0 and
      // 1 and negative above, so both signs are tried. Size 1 and split 3 give q = (1, 2, -3), c0
      // = -6 and c1 = 7.
      const std::array<double, 3> q = {size, size * (split - 1), -size * split}; // two are equal at 0.5 and 2
      const double c0 = q[0] * q[1] * q[2], c1 = (q[0] * q[0] + q[1] * q[1] + q[2] * q[2]) / 2;
      // The changes of c0 and c1 along p by the product rule, which the chain rule below needs.
      const double dc0 = p[0] * q[1] * q[2] + q[0] * p[1] * q[2] + q[0] * q[1] * p[2];
      const double dc1 = p[0] * q[0] + p[1] * q[1] + p[2] * q[2];
      ExpDerivatives b;
      const ThreeComplex f = expCoefficients(c0, c1, &b);
      for (int k = 0; k < 3; ++k) {
        const C e = std::exp(C(0, q[k]));
        const C value = toStd(f[0]) + q[k] * (toStd(f[1]) + q[k] * toStd(f[2]));
        EXPECT_LT(std::abs(value - e), 2e-13) << size << " " << split;

        // First the change of the explicit powers of q, then that of the coefficients: b1 holds
        // their derivatives by c1 and b2 those by c0.
        C change = p[k] * (toStd(f[1]) + 2 * q[k] * toStd(f[2]));
        for (int j = 0; j < 3; ++j) change += std::pow(q[k], j) * (dc1 * toStd(b.b1[j]) + dc0 * toStd(b.b2[j]));
        EXPECT_LT(std::abs(change - C(0, p[k]) * e), 2e-11) << size << " " << split;
      }
    }
}

// Not symmetric, so that exchanged indices show: at scale 0.08, rho[0][1] is 0.0744 but rho[1][0]
// is 0.088.
multi2d<Real> weights(double scale)
{
  multi2d<Real> rho(Nd, Nd);
  for (int mu = 0; mu < Nd; ++mu)
    for (int nu = 0; nu < Nd; ++nu) rho[mu][nu] = scale * (1 + 0.1 * mu - 0.07 * nu);
  return rho;
}

// A false direction keeps its links, and they do not enter the staples of the others either.
multi1d<bool> directions(bool x, bool y, bool z, bool t)
{
  multi1d<bool> mask(Nd);
  mask[0] = x, mask[1] = y, mask[2] = z, mask[3] = t;
  return mask;
}

// This overload hides the one for single links, hence the leading :: in the call.
double maxDifference(const GaugeField& u, const GaugeField& v)
{
  double d = 0;
  for (int mu = 0; mu < Nd; ++mu) d = std::max(d, ::maxDifference(u[mu], v[mu]));
  return d;
}

TEST_F(Stout, AStepWithShiftsAndASeries)
{
  const GaugeField u = randomGauge();
  const multi2d<Real> rho = weights(0.08);
  const multi1d<bool> mask = directions(true, false, true, true);
  // expected starts as u, which is both the term n = 0 of the series and the result for the
  // direction left out.
  GaugeField next, expected = u;
  Stouting::smear_links(u, next, mask, rho);
  for (int mu = 0; mu < Nd; ++mu) {
    if (!mask[mu]) continue;
    LatticeColorMatrix staples = zero;
    for (int nu = 0; nu < Nd; ++nu) {
      if (nu == mu || !mask[nu]) continue;
      // The lower staple is formed at its own starting site, one step down in nu, and shift then
      // brings the finished product up.
      const LatticeColorMatrix below = adj(u[nu]) * u[mu] * shift(u[nu], FORWARD, mu);
      staples += rho[mu][nu] *
                 (u[nu] * shift(u[mu], FORWARD, nu) * adj(shift(u[nu], FORWARD, mu)) + shift(below, BACKWARD, nu));
    }
    const LatticeColorMatrix Omega = staples * adj(u[mu]);
    LatticeColorMatrix A = 0.5 * (Omega - adj(Omega));
    // Antihermitian by the line above and now traceless, A lies in the algebra, so its exponential
    // is in SU(3).
    A -= 1. / 3 * trace(A);
    LatticeColorMatrix term = u[mu];
    // term holds A^n u / n!, made from the one before it.
    for (int n = 1; n < 25; ++n) {
      term = Real(1. / n) * (A * term);
      expected[mu] += term;
    }
  }
  EXPECT_LT(maxDifference(next, expected), 1e-13);
  EXPECT_TRUE(sameBits(next[1], u[1]));
  EXPECT_GT(toDouble(norm2(next[0] - u[0])), 0.01 * Layout::vol());
}

TEST_F(Stout, SmearingCommutesWithGaugeTransformations)
{
  const multi1d<bool> mask = directions(true, true, true, true);
  const LatticeColorMatrix g = randomSU3();
  // u is taken by value, so the caller's field stays as it was for its next use.
  const auto transformed = [&](GaugeField u) {
    for (int mu = 0; mu < Nd; ++mu) u[mu] = g * u[mu] * adj(shift(g, FORWARD, mu));
    return u;
  };
  const GaugeField u = randomGauge();
  GaugeField fat, fatOfTransformed;
  Stouting::smear_links(u, fat, mask, weights(0.1));
  Stouting::smear_links(transformed(u), fatOfTransformed, mask, weights(0.1));
  EXPECT_LT(maxDifference(transformed(fat), fatOfTransformed), 1e-13);
}

// With weight 0 the exponent is 0, so a step is the identity and the force passes through it
// unchanged.
TEST_F(Stout, WithoutWeightsNothingChanges)
{
  const GaugeField u = randomGauge();
  GaugeField fat, F = u;
  Stouting::smear_links(u, fat, directions(true, true, true, true), weights(0));
  Stouting::deriv_recurse(F, directions(true, true, true, true), weights(0), u);
  EXPECT_LT(maxDifference(fat, u), 1e-15);
  EXPECT_LT(maxDifference(F, u), 1e-15);
}

// S = Re sum tr(M U'') after two steps, along exp(eps A) u. Force and difference have 10 digits in common; one step has
// large matrices Q, the other ones near zero, where the exponential is a series.
TEST_F(Stout, ForceIsTheDerivative)
{
  GaugeField M(Nd), A(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    gaussian(M[mu]);
    A[mu] = randomAlgebra();
  }
  const auto movedBy = [](double eps, const LatticeColorMatrix& a, const LatticeColorMatrix& u) {
    LatticeColorMatrix e = Real(eps) * a;
    eesu3(e);
    return LatticeColorMatrix(e * u);
  };
  for (double size : {1.0, 0.01})
    for (const auto& mask : {directions(true, true, true, true), directions(true, true, true, false)}) {
      GaugeField u(Nd);
      // The link is made from the A of the next direction; with its own A[mu] it would commute
      // with the move exp(eps A[mu]).
      for (int mu = 0; mu < Nd; ++mu) u[mu] = movedBy(size, A[(mu + 1) % Nd], LatticeColorMatrix(Real(1.0)));
      const multi2d<Real> rho = weights(0.13);
      const auto action = [&](double eps) {
        GaugeField thin(Nd), once, twice;
        for (int mu = 0; mu < Nd; ++mu) thin[mu] = movedBy(eps, A[mu], u[mu]);
        Stouting::smear_links(thin, once, mask, rho);
        Stouting::smear_links(once, twice, mask, rho);
        double S = 0;
        for (int mu = 0; mu < Nd; ++mu) S += toDouble(sum(real(trace(M[mu] * twice[mu]))));
        return S;
      };

      GaugeField once, F = M;
      Stouting::smear_links(u, once, mask, rho);
      // The chain rule runs backwards: first through the last step, whose input was once, then
      // through the first, whose input was u. Each call gets the links from before its step.
      Stouting::deriv_recurse(F, mask, rho, once);
      Stouting::deriv_recurse(F, mask, rho, u);
      double slope = 0;
      // Here F is the derivative by u itself, so the factor u has to stand in the trace.
      for (int mu = 0; mu < Nd; ++mu) slope += toDouble(sum(real(trace(F[mu] * A[mu] * u[mu]))));

      const double h = 1e-3;
      const double difference = (8 * (action(h) - action(-h)) - (action(2 * h) - action(-2 * h))) / (12 * h);
      EXPECT_NEAR(slope, difference, 1e-9 * std::fabs(difference)) << size << " " << mask[3];
    }
}

// The prints have to equal that of the first grid exactly, not within a tolerance.
TEST(StoutOnGrids, GivesTheSameBits)
{
  std::vector<std::array<double, 4>> prints;
  onEveryGridOf({4, 4, 6, 8}, [&] {
    const GaugeField u = randomGauge();
    GaugeField fat;
    Stouting::smear_links(u, fat, directions(true, true, true, false), weights(0.1));
    prints.push_back(fingerprint(fat[1]));
  });
  for (const auto& print : prints) EXPECT_EQ(print, prints[0]);
}
} // namespace
