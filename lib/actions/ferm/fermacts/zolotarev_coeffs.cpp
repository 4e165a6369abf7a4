#include "actions/ferm/fermacts/zolotarev_coeffs.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace Kestrel {
namespace {
using Wide = long double; // the continued fraction is made of differences
using Numbers = std::vector<Wide>;
constexpr Wide pi = std::numbers::pi_v<Wide>;

// Jacobi's functions from the arithmetic-geometric mean. It takes the complementary modulus, sqrt(1 - k^2), and never
// forms 1 - sn^2: near k = 1 either difference would cost half of the digits.
class Elliptic
{
public:
  explicit Elliptic(Wide complement)
  {
    for (Wide a = 1, b = complement;; b = std::sqrt(a * b), a = mean) {
      levels.push_back({a, b});
      mean = (a + b) / 2;
      if (std::abs(a - b) <= 4 * std::numeric_limits<Wide>::epsilon() * a) break;
    }
  }

  Wide K() const { return pi / (2 * mean); }

  // The incomplete integral of the first kind whose amplitude has the sine s.
  Wide F(Wide s) const
  {
    for (const auto [a, b] : levels) s *= (a + b) / (a + std::sqrt(a * a - s * s * (a - b) * (a + b)));
    return std::asin(s) / mean;
  }

  struct Values
  {
    Wide cs, dn; // cs = cn / sn
  };
  Values operator()(Wide u) const // 0 < u < 2 K
  {
    Wide t = 1 / std::tan(u * mean), cs = mean * t, dn = 1;
    for (auto level = levels.rbegin(); level != levels.rend(); ++level) {
      t *= cs;
      cs *= dn;
      dn = (level->b + t) / (level->a + t);
      t = cs / level->a;
    }
    return {cs, dn};
  }

private:
  struct Level
  {
    Wide a, b;
  };
  std::vector<Level> levels;
  Wide mean;
};

struct Factored
{
  Wide factor = 1;
  Numbers zeros, poles; // in x^2, rising
  int type = 0;
};

Numbers partialFractions(const Factored& R)
{
  Numbers q = R.poles, p;
  if (R.type == 1) q.push_back(0);
  for (size_t i = 0; i < q.size(); ++i) {
    Wide residue = R.factor;
    for (size_t j = 0; j < q.size(); ++j)
      residue *= (j < R.zeros.size() ? q[i] - R.zeros[j] : 1) / (j != i ? q[i] - q[j] : 1);
    p.push_back(residue);
  }
  p.push_back(R.zeros.size() == q.size() ? R.factor : 0);
  return p;
}

// The coefficients of factor x^power prod (x^2 - root), from x^0 up.
Numbers expanded(Wide factor, int power, const Numbers& roots)
{
  Numbers c(power + 1);
  c.back() = factor;
  for (const Wide root : roots) {
    c.insert(c.begin(), 2, 0);
    for (size_t k = 0; k + 2 < c.size(); ++k) c[k] -= root * c[k + 2];
  }
  return c;
}

// Euclid's algorithm: P / Q = b x + 1 / (Q / (P - b x Q)).
Numbers continuedFraction(const Factored& R)
{
  Numbers P = expanded(R.factor, 1 - R.type, R.zeros), Q = expanded(1, R.type, R.poles), b;
  for (; !Q.empty(); std::swap(P, Q)) {
    b.push_back(P.size() > Q.size() ? P.back() / Q.back() : 0);
    if (P.size() < Q.size()) continue;
    for (size_t k = 0; k < Q.size(); ++k) P[k + 1] -= b.back() * Q[k];
    P.resize(P.size() - 2);
  }
  std::ranges::reverse(b);
  return b;
}

SignApproximation record(const Factored& R, const Numbers& unit_points, Wide max_error, double eps)
{
  const auto doubles = [](const Numbers& x) { return std::vector<double>(x.begin(), x.end()); };
  const int zeros = R.zeros.size(), poles = R.poles.size();
  return std::make_unique<zolotarev_data>(zolotarev_data{.num_roots = doubles(R.zeros),
                                                         .den_roots = doubles(R.poles),
                                                         .factor = double(R.factor),
                                                         .pf_coeffs = doubles(partialFractions(R)),
                                                         .cf_coeffs = doubles(continuedFraction(R)),
                                                         .unit_points = doubles(unit_points),
                                                         .max_error = double(max_error),
                                                         .eps = eps,
                                                         .n = int(unit_points.size()),
                                                         .type = R.type,
                                                         .n_num_roots = zeros,
                                                         .n_den_roots = poles,
                                                         .n_pf_coeffs = poles + R.type + 1,
                                                         .n_cf_coeffs = 2 * poles + R.type + 1,
                                                         .num_degree = 2 * zeros + 1 - R.type,
                                                         .den_degree = 2 * poles + R.type});
}

// Of type 0 and with the factor 1. Poles and zeros take turns: -root(m)^2 for m = 1 ... n - 1, a pole first.
template <class F> Factored interlaced(int n, F root)
{
  Factored R;
  for (int m = n - 1; m > 0; --m) (m % 2 ? R.poles : R.zeros).push_back(-std::pow(root(m), 2));
  return R;
}

Wide valueAt(const Factored& R, Wide x) // for type 0
{
  Wide value = R.factor * x;
  for (size_t i = 0; i < R.poles.size(); ++i)
    value *= (i < R.zeros.size() ? x * x - R.zeros[i] : 1) / (x * x - R.poles[i]);
  return value;
}
} // namespace

SignApproximation zolotarev(double eps, int n, int type)
{
  if (!(float(eps) > 0 && float(eps) < 1) || n < 1 || (type != 0 && type != 1)) return nullptr;
  const Elliptic jacobi(eps);
  const Wide step = jacobi.K() / n;
  Factored R = interlaced(n, [&](int m) { return eps / jacobi(m * step).cs; });

  // The extrema lie at eps / dn(m step): a minimum at eps, then a maximum. The factor centres them on 1.
  const Wide low = valueAt(R, eps), high = valueAt(R, eps / jacobi(step).dn);
  const Wide max_error = (high - low) / (high + low), t = low / high;
  R.factor = 2 / (high + low);

  const Elliptic image(t);
  const Wide s = std::sqrt(type == 0 ? (1 + 3 * t) / std::pow(1 + t, 3) : (t + 3) / (4 * (1 + t)));
  const Wide offset = step * image.F(s) / image.K();
  Numbers unit_points;
  for (int j = 0; j < n; ++j) unit_points.push_back(eps / jacobi(2 * j * step + offset).dn);

  if (type == 1) R = {(1 - max_error * max_error) / R.factor, R.poles, R.zeros, 1};
  return record(R, unit_points, max_error, eps);
}

SignApproximation higham(double eps, int n)
{
  if (n < 1) return nullptr;
  Factored R = interlaced(n, [n](int m) { return std::tan(m * pi / (2 * n)); });
  R.factor = n % 2 ? Wide(1) / n : n;
  return record(R, Numbers(n, 1), 1 - valueAt(R, eps), eps);
}
} // namespace Kestrel
