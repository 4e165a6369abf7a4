// Real, integer and Boolean fields, and constants.
#include "formulas.h"

namespace formulas {

// clang-format off
TEST_F(Formulas, Real)
{
  // Operators keep the C++ order, so `k / 2 * a` divides the integers first: k = 3 gives 1 * a,
  // while `0.5 * k` gives 1.5. In `where(x > 5.0, y / (x - x), x)` the divisor is zero, and that
  // quotient may reach the result only at sites with x above 5; elsewhere x must come through
  // unharmed. The formulas with `+=`, `-=` and `*=` also depend on what t held before.
  FIELD(y, t = -imag(trace(u)) / a)
  FIELD(y, t = -real(trace(adj(p) * (Gamma(1) * q))))
  FIELD(y, t = -real(trace(adj(p) * q)))
  FIELD(y, t = -a * real(trace(u)))
  FIELD(y, t = acos(x / y))
  FIELD(y, t = acos(x))
  FIELD(y, t = acos(x) + a)
  FIELD(y, t = atan2(imag(c), real(x)))
  FIELD(y, t = cos(k * a))
  FIELD(y, t = cos(x))
  FIELD(y, t = fabs(x))
  FIELD(y, t = fabs(2.0 - x))
  FIELD(y, t = imag(peekColor(u, 0, 2)))
  FIELD(y, t = imag(peekColor(u, 0, 2)) + imag(peekColor(v, 2, 1)))
  FIELD(y, t = imag(peekColor(u, 0, 2)) - imag(peekColor(v, 2, 1)))
  FIELD(y, t = imag(trace(u)))
  FIELD(y, t = imag(c))
  FIELD(y, t = real(trace(adj(p) * (Gamma(13) * q))))
  FIELD(y, t = real(trace(adj(p) * q)))
  FIELD(y, t = localNorm2(c))
  FIELD(y, t = pow(2.0 - x, 0.5))
  FIELD(y, t = pow(2.0 - x, 0.5) + localNorm2(c) + pow(3.0 - y, 2.0))
  FIELD(y, t = real(peekColor(u, 0, 2)))
  FIELD(y, t = real(peekColor(u, 0, 2)) + real(peekColor(v, 2, 1)))
  FIELD(y, t = real(peekColor(u, 0, 2)) - real(peekColor(v, 2, 1)))
  FIELD(y, t = real(c))
  FIELD(y, t = real(2.0 * trace(u)))
  FIELD(y, t = real(2.0 * trace(u * v)))
  FIELD(y, t = real(trace(adj(p) * Gamma(6) * u * q * Gamma(9))))
  FIELD(y, t = real(trace(adj(p) * Gamma(2) * q * Gamma(7))))
  FIELD(y, t = real(trace(u)))
  FIELD(y, t = sin(x))
  FIELD(y, t = sqrt(localNorm2(c)))
  FIELD(y, t = sqrt(x * y + x * y + x * y + x * y))
  FIELD(y, t = sqrt(x * y + x * y))
  FIELD(y, t = sqrt(x / 2.0) * cos(y / 0.5))
  FIELD(y, t = sqrt(x))
  FIELD(y, t = sqrt(x) * sin(y / 2.0))
  FIELD(y, t = where(yes, -(x * y), x))
  FIELD(y, t = where(yes, x * y, x))
  FIELD(y, t = where(yes, x / y, 2.0 - 0.5 * x * (3.0 - 2.0 * y * (0.5 - 3.0 * x))))
  FIELD(y, t = where(yes, 2.0 * x - y, a))
  FIELD(y, t = where(x > a, sin(y) / x, y))
  FIELD(y, t = where(x > 0.5, y, x))
  FIELD(y, t = k)
  FIELD(y, t = k - 3)
  FIELD(y, t = x)
  FIELD(y, t = x * y)
  FIELD(y, t = x * a)
  FIELD(y, t = a)
  FIELD(y, t = a * cos(x))
  FIELD(y, t = a * floor(2.0 * x))
  FIELD(y, t = a * sin(x))
  FIELD(y, t = a * k)
  FIELD(y, t = a * x)
  FIELD(y, t = 2.0 * pow(x / 0.5, 3.0))
  FIELD(y, t = 2.0 / where(yes, x, y))
  FIELD(y, t = 2.0 / x)
  FIELD(y, t = 3 - k)
  FIELD(y, t += (k - 3) * a)
  FIELD(y, t += (k - 3) * 2 * a / b)
  FIELD(y, t += real(trace(adj(p) * q)))
  FIELD(y, t += localNorm2(c - d))
  FIELD(y, t += localNorm2(c))
  FIELD(y, t += pow(2.0 - x, 0.5))
  FIELD(y, t += where(k == 3, x, y))
  FIELD(y, t += x)
  FIELD(y, t += x * a)
  FIELD(y, t += x * a * b / 2.0)
  FIELD(y, t -= localInnerProductReal(Gamma(12) * (u * p) * Gamma(10), q))
  FIELD(y, t -= where(k == 3, x, y))
  FIELD(y, t -= x)
  FIELD(y, t *= x)
  FIELD(y, t *= a)
  FIELD(y, t *= a / b)
  FIELD(y, t = where(x > 5.0, y / (x - x), x))
  FIELD(y, t = k / 2 * a)
  FIELD(y, t = k % 2 + x)
  FIELD(y, t = 0.5 * k)
  FIELD(y, t = real(trace(u * v)))
}

TEST_F(Formulas, Integer)
{
  // By precedence `k | l % 3 << 2` means k | ((l % 3) << 2): k = 3 and l = 5 give 3 | 8 = 11. In
  // the `where` formulas the condition and both branches read the same fields, so a site's choice
  // and its value come from the same k and l.
  FIELD(l, t = where((k + l + k) % 3 == 2, l, k))
  FIELD(l, t = where((k + l) % 3 == 2, k, l))
  FIELD(l, t = where(k % 3 == 2, l, k))
  FIELD(l, t = n)
  FIELD(l, t = k)
  FIELD(l, t = k | l % 3 << 2)
  FIELD(l, t += n)
  FIELD(l, t += k)
  FIELD(l, t *= n)
  FIELD(l, t >>= n)
}

TEST_F(Formulas, Boolean)
{
  // `(k & 3) > 2` holds only if both low bits of k are set: 7 & 3 = 3 passes, 6 & 3 = 2 does not.
  // The parentheses matter, since `>` binds tighter than `&`. With `&=` and `|=` the old truth
  // value of t takes part in the result.
  FIELD(no, t = (k & 3) > 2)
  FIELD(no, t = sure)
  FIELD(no, t = fabs(x) > 2.0)
  FIELD(no, t = where(k >= 3 && l <= 2, true, false))
  FIELD(no, t = yes)
  FIELD(no, t = yes | no)
  FIELD(no, t = k < 3)
  FIELD(no, t = k == 3)
  FIELD(no, t = x < 0.5)
  FIELD(no, t = x > a)
  FIELD(no, t = x > 0.5)
  FIELD(no, t &= where(k == 3, sure, sure))
  FIELD(no, t &= k % 3 == 2)
  FIELD(no, t &= k == 3)
  FIELD(no, t |= yes)
  FIELD(no, t |= k == 3)
}

TEST_F(Formulas, Constants)
{
  // Quotients such as `(a + b) / (s - a)` need operands that keep the divisor away from zero. 0.7
  // has no exact binary value, so the outcome of `a != 0.7` depends on the precision in which the
  // two sides are compared. pokeSpin replaces one element of t, so the rest of its old value stays
  // in the result.
  CONSTANT(b, t = (a + b) / (s - a))
  CONSTANT(b, t = a)
  CONSTANT(b, t = a * (b - s * a))
  CONSTANT(b, t = a * b * (s + a * (b - s)))
  CONSTANT(b, t = a * b * s / (a * b))
  CONSTANT(b, t = a * b / s)
  CONSTANT(b, t = a / (3 * n))
  CONSTANT(b, t = 2.0 / (0.5 * a) - 3.0)
  CONSTANT(b, t /= a * b * (s - a) + b * s * (2.0 - (a - b) * s))
  CONSTANT(z, t = a * cmplx(2.0 * (0.5 + b) * (3.0 - cos(s * a)), -sqrt(b) * sin(s * a)))
  CONSTANT(z, t = 2.0 * z)
  CONSTANT(z, t = 2.0 / (a * 0.5 * (3.0 + b) - z))
  CONSTANT(z, t *= a)
  CONSTANT(sure, t = a < b)
  CONSTANT(s, t = pow(real(z), 2.0))
  CONSTANT(s, t = b / fabs(s - a))
  CONSTANT(s, t = -(a / b) * s)
  CONSTANT(s, t = a / n)
  CONSTANT(s, t = real(trace(adj(p0) * p0)))
  CONSTANT(s, t = 1)
  CONSTANT(z, t = a * z)
  CONSTANT(z, t = -z)
  CONSTANT(z, t = a / z)
  CONSTANT(z, t = peekColor(traceSpin(p0), 1, 2))
  CONSTANT(z, t = conj(z) * a)
  CONSTANT(sure, t = a <= b)
  CONSTANT(sure, t = a == a)
  CONSTANT(sure, t = a != 0.7)
  CONSTANT(sure, t = fabs(a - b) > s)
  CONSTANT(sure, t = a * b * s < a)
  CONSTANT(sure, t = b >= 2)
  CONSTANT(S, t = S + Gamma(8) * S + timesMinusI(Gamma(3) * S + Gamma(11) * S))
  CONSTANT(S, t = a * (S - Gamma(5) * S))
  CONSTANT(S, t = 0.5 * (Gamma(10) * S + timesI(Gamma(2) * S)))
  CONSTANT(S, t = adj(S) * N)
  CONSTANT(S, t = S * Gamma(4) * N)
  CONSTANT(S, t = 1)
  CONSTANT(S, pokeSpin(t, z, 1, 2))
}

// clang-format on

Seed seed(int l0, int l1, int l2, int l3)
{
  // Packs four limbs of 12 bits, l0 lowest: seed(3, 2, 0, 0) is 3 + 2 * 4096 = 8195. The limbs are
  // widened before the shift because l3 << 36 exceeds an int. They are not masked, so a limb above
  // 4095 would carry into the next one.
  return Seed(scalar(
      PSeed<RScalar<int>>(l0 + (std::uint64_t(l1) << 12) + (std::uint64_t(l2) << 24) + (std::uint64_t(l3) << 36))));
}

TEST_F(Formulas, Seeds)
{
  // Compares limb by limb, so that a failure names the limb, and then asks the seeds' own `==`,
  // which has to agree with that.
  const auto expectSeed = [](const Seed& a, const Seed& b) {
    for (int i = 0; i < 4; ++i) EXPECT_EQ(a.elem().elem().elem(i).elem(), b.elem().elem().elem(i).elem()) << i;
    EXPECT_TRUE(toBool(a == b));
  };
  expectSeed(Seed(8195), seed(3, 2, 0, 0));
  // A negative int fills the three lower limbs with its sign, 36 bits in all, and leaves the
  // highest limb at 0.
  expectSeed(Seed(-1), seed(4095, 4095, 4095, 0));
  expectSeed(Seed(-4096), seed(0, 4095, 4095, 0));
  // A shift by 12 moves a number up by exactly one limb, which leaves the lowest free for the 7.
  expectSeed(Seed(5) << 12 | 7, seed(7, 5, 0, 0));
  // Products wrap around: (2^47 - 1)^2 = 2^94 - 2^48 + 1, and only the 1 is left below bit 47.
  expectSeed(seed(4095, 4095, 4095, 2047) * seed(4095, 4095, 4095, 2047), Seed(1));
  // Carries run from limb to limb: 11 * 1645 = 18095 = 4 * 4096 + 1711, then 11 * 712 + 4 = 7836 =
  // 4096 + 3740, then 11 * 1498 + 1 = 16479 = 4 * 4096 + 95. The highest limb gets 11 * 1222 + 4 =
  // 13446, of which 1158 stays and the rest is dropped.
  expectSeed(Seed(11) * seed(1645, 712, 1498, 1222), seed(1711, 3740, 95, 1158));
  // 2^12 * 2^36 = 2^48 lies beyond the highest limb, so nothing is left of it.
  expectSeed(seed(0, 1, 0, 0) * seed(0, 0, 0, 1), Seed(0));
  // These differ in the highest limb alone, so an `==` that skipped it would be caught.
  EXPECT_FALSE(toBool(seed(1, 2, 3, 4) == seed(1, 2, 3, 5)));

  LatticeSeed power = Integer(11);
  // The target is also both factors, so a site must be read before it is overwritten. Only the
  // sites of this subset are squared, 11 * 11 = 121, and the loop below looks at just those.
  power[mcb[5]] = power * power;
  for (int i : *mcb[5].siteTable()) EXPECT_EQ(power.elem(i).elem().value(), 121u);
}

} // namespace formulas
