// Rational approximations R(x) of sgn(x) on eps <= |x| <= 1.
#pragma once

#include <memory>
#include <vector>

namespace Kestrel {
// A rational function R(x) that approximates sgn(x), in three forms. If R has no pole at x = 0 (type 0), they are, with
// y = x^2:
//   R = factor x prod (y - num_roots[j]) / prod (y - den_roots[i]);
//   R = x (c + sum pf_coeffs[i] / (y - den_roots[i])),   where c is the last of pf_coeffs;
//   R = b0 x + 1 / (b1 x + 1 / (b2 x + ...)),   where b0 is the last of cf_coeffs, b1 the one before it, and so on.
// With a pole at 0 (type 1), the first form has 1 / x in place of x, and the sum in the second form has one more term,
// pf_coeffs[n_den_roots] / y.
struct zolotarev_data
{
  std::vector<double> num_roots, den_roots; // negative, rising
  double factor;
  std::vector<double> pf_coeffs, cf_coeffs;
  std::vector<double> unit_points; // the n places where R = 1
  double max_error;                // of |R - sgn|
  double eps;
  int n;    // the degree
  int type; // 0: R(0) = 0; 1: a pole at 0
  int n_num_roots, n_den_roots, n_pf_coeffs, n_cf_coeffs;
  int num_degree, den_degree; // in x
};

using SignApproximation = std::unique_ptr<const zolotarev_data>;

// Computes the rational function of degree n that approximates sgn(x) on eps <= |x| <= 1 with the least error. At x = 0
// it vanishes for type 0 and has a pole for type 1. Returns null if n < 1, or unless 0 < eps < 1 in single precision.
SignApproximation zolotarev(double eps, int n, int type);
// Approximates sgn(x) by tanh(n artanh x). eps only sets max_error, the error at x = eps. Returns null if n < 1.
SignApproximation higham(double eps, int n);

inline void zolotarev_free(SignApproximation& record) { record.reset(); } // before the end of its scope
} // namespace Kestrel
