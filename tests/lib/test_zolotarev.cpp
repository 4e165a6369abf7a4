/*
 * Checks rational approximations to the sign function on the interval from eps to 1, as made by
 * zolotarev and higham. A record describes one function in three forms: factors, partial fractions
 * and a continued fraction. Each form has its own evaluator here, and expectOneFunction demands
 * that they agree. The size of the error is then tested through the extrema of R - 1 for zolotarev
 * and against the hyperbolic tangent for higham.
 */
#include "actions/ferm/fermacts/zolotarev_coeffs.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace Kestrel;

namespace {
// The roots are those of x * x, not of x. Type 0 vanishes at x = 0 and type 1 has a pole there.
double factored(const zolotarev_data& R, double x)
{
  long double value = R.type == 0 ? R.factor * x : R.factor / x;
  for (double root : R.num_roots) value *= x * x - root;
  for (double root : R.den_roots) value /= x * x - root;
  return value;
}

double partial(const zolotarev_data& R, double x)
{
  // The constant term is stored last. Type 1 has one more pole, at x * x = 0, whose coefficient
  // follows those of the other poles.
  double sum = R.pf_coeffs.at(R.n_pf_coeffs - 1) + (R.type == 1 ? R.pf_coeffs[R.n_den_roots] / (x * x) : 0);
  for (int i = 0; i < R.n_den_roots; ++i) sum += R.pf_coeffs[i] / (x * x - R.den_roots[i]);
  return x * sum;
}

// Built from the inside out, so the last coefficient is the outermost: c0, c1 give c1 x + 1 / (c0
// x).
double continued(const zolotarev_data& R, double x)
{
  double value = R.cf_coeffs[0] * x;
  for (int k = 1; k < R.n_cf_coeffs; ++k) value = R.cf_coeffs.at(k) * x + 1 / value;
  return value;
}

void expectOneFunction(const zolotarev_data& R)
{
  EXPECT_EQ(std::max(R.num_degree, R.den_degree), R.n);
  EXPECT_EQ(std::ssize(R.pf_coeffs), R.n_pf_coeffs);
  EXPECT_EQ(std::ssize(R.cf_coeffs), R.n_cf_coeffs);
  EXPECT_TRUE(std::ranges::is_sorted(R.num_roots) && std::ranges::is_sorted(R.den_roots));
  for (double x = R.eps; x < 1; x *= 1.1) {
    ASSERT_NEAR(partial(R, x), factored(R, x), 1e-13);
    ASSERT_NEAR(continued(R, x), factored(R, x), 1e-13);
  }
  for (double x : R.unit_points) ASSERT_NEAR(factored(R, x), 1, R.max_error < 0.9 ? 1e-13 : 1e-7);
}

// The largest |R - 1| between one change of its sign and the next.
std::vector<double> extrema(const zolotarev_data& R)
{
  std::vector<double> found;
  for (int i = 0, points = 20000; i <= points; ++i) {
    // The points are spaced evenly in log x, from eps at i = 0 to 1 at the end, since the ripples
    // crowd towards eps.
    const double error = factored(R, std::pow(R.eps, 1 - double(i) / points)) - 1;
    if (found.empty() || error * found.back() < 0) found.push_back(error);
    if (std::abs(error) > std::abs(found.back())) found.back() = error;
  }
  return found;
}
} // namespace

TEST(Zolotarev, ErrorHasEqualAlternatingExtremaAndTheFormsAgree)
{
  for (double eps : {1e-6, 1e-4, 0.01, 0.3})
    for (int n : {1, 2, 3, 7, 8, 24, 41})
      for (int type : {0, 1}) {
        SCOPED_TRACE(testing::Message() << "eps " << eps << ", n " << n << ", type " << type);
        const auto R = zolotarev(eps, n, type);
        expectOneFunction(*R);
        if (R->max_error < 1e-11) continue; // the ripple drowns in rounding
        const auto ripple = extrema(*R);
        EXPECT_EQ(std::ssize(ripple), n + 1);
        for (double error : ripple) EXPECT_NEAR(std::abs(error) / R->max_error, 1, 1e-3);
      }
}

TEST(Zolotarev, KnownValues)
{
  EXPECT_NEAR(zolotarev(0.01, 8, 0)->max_error, 5.5009e-3, 1e-7);
  EXPECT_NEAR(zolotarev(0.01, 8, 0)->factor, 2.0973, 1e-4);
  EXPECT_NEAR(zolotarev(0.01, 8, 1)->factor, 0.47679, 1e-5);
  // For n = 1 the function is f x. Equal errors at both ends, 1 - 0.2 f = f - 1, give f = 5 / 3,
  // which reaches 1 at x = 0.6.
  EXPECT_NEAR(zolotarev(0.2, 1, 0)->unit_points[0], 0.6, 1e-15);
}

TEST(Zolotarev, NoRecordForBadArguments)
{
  for (double eps : {0.0, -0.1, 1.0, 2.0, 1 - 1e-9, 1e-60, double(NAN)}) EXPECT_FALSE(zolotarev(eps, 4, 0)) << eps;
  EXPECT_FALSE(zolotarev(0.1, 0, 0));
  EXPECT_FALSE(higham(0.1, 0));
  // Here eps = 0 is allowed, and the error there is the full 1.
  EXPECT_EQ(higham(0, 4)->max_error, 1);
}

TEST(Higham, IsTheHyperbolicTangent)
{
  for (int n : {1, 2, 7, 8, 32}) {
    const auto R = higham(0.01, n);
    expectOneFunction(*R);
    EXPECT_NEAR(R->max_error, 1 - std::tanh(n * std::atanh(0.01)), 1e-14);
    // The point 0.001 lies below eps: the identity holds there too. For n = 2 it reads 2 x / (1 +
    // x * x).
    for (double x : {0.001, 0.2, 0.9}) EXPECT_NEAR(factored(*R, x), std::tanh(n * std::atanh(x)), 1e-14);
  }
}
