/*
 * Computes sums, products, traces, projections and colour contractions of one site's values by
 * plain loops over spin and colour indices. Operands arrive as Value, whose four extents say how
 * its flat storage is read, and results are built in a new Value. The product treats spin and
 * colour separately and lets a single entry act as a plain factor; sums, gamma products and
 * projectors rest on that. Target and the poke functions write into a value that already exists.
 */
#include "site_reference.h"

#include <stdexcept>
#include <utility>

namespace reference {
namespace {

const Number i{0, 1};

// f(S, T, s, t) for every element of x.
template <class F> void each(const Value& x, F f)
{
  for (int S = 0; S < x.R; ++S)
    for (int T = 0; T < x.C; ++T)
      for (int s = 0; s < x.r; ++s)
        for (int t = 0; t < x.c; ++t) f(S, T, s, t);
}
template <class F> Value map(const Value& x, F f)
{
  // The copy carries over the shape and the integer flag. All 144 entries go through f, also those
  // beyond size(), which no index within the shape reaches.
  Value y = x;
  for (Number& z : y.a) z = f(z);
  return y;
}

// unit(4, 1) is a spin matrix with one colour entry, so operator* can apply it to any colour
// shape.
Value unit(int N, int n)
{
  Value x(N, N, n, n);
  for (int S = 0; S < N; ++S)
    for (int s = 0; s < n; ++s) x(S, S, s, s) = 1;
  return x;
}

// x with the rows and columns of y, where x has none of its own.
Value shapedLike(const Value& y, const Value& x)
{
  // Spin and colour are decided separately. The number 2 beside a 4x4 by 3x3 matrix gets N = 4 and
  // n = 3 and becomes 2 on the 12 diagonal entries. Beside a column vector it stays single,
  // because 4x1 is not square.
  const int N = x.R == 1 && x.C == 1 && y.R == y.C ? y.R : 1, n = x.r == 1 && x.c == 1 && y.r == y.c ? y.r : 1;
  return N * n == 1 ? x : unit(N, n) * x;
}

} // namespace

Value operator+(const Value& x, const Value& y)
{
  // Both sides are widened, since each may lack what the other has: a pure spin matrix plus a pure
  // colour matrix becomes a sum of two 4x4 by 3x3 matrices.
  Value u = shapedLike(y, x), v = shapedLike(x, y);
  if (u.R != v.R || u.C != v.C || u.r != v.r || u.c != v.c) throw std::logic_error("a sum of unlike values");
  for (int k = 0; k < u.size(); ++k) u.a[k] += v.a[k];
  // Widening multiplies by a unit matrix that is not flagged integer, so the flag is taken from
  // the operands again.
  u.integer = x.integer && y.integer;
  return u;
}
Value operator-(const Value& x)
{
  return map(x, [](Number z) { return -z; });
}
Value operator-(const Value& x, const Value& y) { return x + -y; }

Value operator*(const Value& x, const Value& y)
{
  // A factor with one spin entry (xS, yS) or one colour entry (xs, ys) scales the other in that
  // index pair; otherwise the pair is an ordinary matrix product with matching inner extents.
  const bool xS = x.R * x.C == 1, yS = y.R * y.C == 1, xs = x.r * x.c == 1, ys = y.r * y.c == 1;
  if ((!xS && !yS && x.C != y.R) || (!xs && !ys && x.c != y.r)) throw std::logic_error("a product of unlike values");
  Value z(xS ? y.R : x.R, yS ? x.C : y.C, xs ? y.r : x.r, ys ? x.c : y.c);
  z.integer = x.integer && y.integer;
  // With a scaling factor there is no inner index to sum, and one pass suffices. A 4x4 spin matrix
  // times a fermion sums over K = 4 spins but k = 1 colour.
  const int K = xS || yS ? 1 : x.C, k = xs || ys ? 1 : x.c;
  each(z, [&](int S, int T, int s, int t) {
    for (int M = 0; M < K; ++M)
      for (int m = 0; m < k; ++m)
        z(S, T, s, t) += x(xS ? 0 : S,
                           xS   ? 0
                           : yS ? T
                                : M,
                           xs ? 0 : s,
                           xs   ? 0
                           : ys ? t
                                : m) *
                         y(yS   ? 0
                           : xS ? S
                                : M,
                           yS ? 0 : T,
                           ys   ? 0
                           : xs ? s
                                : m,
                           ys ? 0 : t);
  });
  return z;
}
Value operator/(const Value& x, const Value& y)
{
  // Two integers divide as ints, dropping the remainder towards zero: 7 / 2 gives 3, still flagged
  // integer.
  if (x.integer && y.integer) return Value(int(x.plain()) / int(y.plain()));
  Value z = map(x, [&](Number a) { return a / y.a[0]; });
  // map copied the flag of x, which is wrong once an integer was divided by a real number.
  z.integer = false;
  return z;
}

// Only the real part of the first entry of each operand counts, and the caller decides whether the
// result is an integer.
Value onNumbers(double (*f)(double, double), const Value& x, const Value& y, bool integer)
{
  Value z(f(x.plain(), y.plain()));
  z.integer = integer;
  return z;
}

Value real(const Value& x)
{
  return map(x, [](Number z) { return Number(z.real()); });
}
Value imag(const Value& x)
{
  return map(x, [](Number z) { return Number(z.imag()); });
}
Value conj(const Value& x)
{
  return map(x, [](Number z) { return std::conj(z); });
}
Value timesI(const Value& x)
{
  return map(x, [](Number z) { return i * z; });
}
Value timesMinusI(const Value& x)
{
  return map(x, [](Number z) { return -i * z; });
}

Value transposeSpin(const Value& x)
{
  Value y(x.C, x.R, x.r, x.c);
  each(x, [&](int S, int T, int s, int t) { y(T, S, s, t) = x(S, T, s, t); });
  return y;
}
Value transposeColor(const Value& x)
{
  Value y(x.R, x.C, x.c, x.r);
  each(x, [&](int S, int T, int s, int t) { y(S, T, t, s) = x(S, T, s, t); });
  return y;
}
Value traceSpin(const Value& x)
{
  Value y(1, 1, x.r, x.c);
  each(x, [&](int S, int T, int s, int t) { y(0, 0, s, t) += S == T ? x(S, T, s, t) : 0; });
  return y;
}
Value traceColor(const Value& x)
{
  Value y(x.R, x.C, 1, 1);
  each(x, [&](int S, int T, int s, int t) { y(S, T, 0, 0) += s == t ? x(S, T, s, t) : 0; });
  return y;
}

// Entries are paired by their place in storage, so x and y must have the same shape. The first
// operand is the conjugated one.
Value localInnerProduct(const Value& x, const Value& y)
{
  Number sum = 0;
  for (int k = 0; k < x.size(); ++k) sum += std::conj(x.a[k]) * y.a[k];
  return sum;
}
// Takes column vectors: the rows of y become the columns of the result, conjugated.
Value outerProduct(const Value& x, const Value& y)
{
  Value z(x.R, y.R, x.r, y.r);
  each(z, [&](int S, int T, int s, int t) { z(S, T, s, t) = x(S, 0, s, 0) * std::conj(y(T, 0, t, 0)); });
  return z;
}

Value peekSpin(const Value& x, int row, int column)
{
  Value y(1, 1, x.r, x.c);
  each(y, [&](int, int, int s, int t) { y(0, 0, s, t) = x(row, column, s, t); });
  return y;
}
Value peekColor(const Value& x, int row, int column)
{
  Value y(x.R, x.C, 1, 1);
  each(y, [&](int S, int T, int, int) { y(S, T, 0, 0) = x(S, T, row, column); });
  return y;
}

Value gamma(int n)
{
  static const Number basis[4][4][4] = {{{0, 0, 0, i}, {0, 0, i, 0}, {0, -i, 0, 0}, {-i, 0, 0, 0}},
                                        {{0, 0, 0, -1}, {0, 0, 1, 0}, {0, 1, 0, 0}, {-1, 0, 0, 0}},
                                        {{0, 0, i, 0}, {0, 0, 0, -i}, {-i, 0, 0, 0}, {0, i, 0, 0}},
                                        {{0, 0, 1, 0}, {0, 0, 0, 1}, {1, 0, 0, 0}, {0, 1, 0, 0}}};
  Value product = unit(4, 1);
  // The lowest bit is the leftmost factor, so n = 5 gives basis[0] * basis[2], and n = 0 leaves
  // the unit matrix. n = 15 gives the diagonal 1, 1, -1, -1.
  for (int mu = 0; mu < 4; ++mu)
    if (n >> mu & 1) {
      Value x(4, 4, 1, 1);
      each(x, [&](int S, int T, int, int) { x(S, T, 0, 0) = basis[mu][S][T]; });
      product = product * x;
    }
  return product;
}

namespace {
Value onePlusGamma(int mu, int sign) { return unit(4, 1) + Value(double(sign)) * gamma(1 << mu); }
// The first rows of a fermion, missing ones zero.
Value rows(int R, const Value& psi)
{
  Value x(R, 1, 3, 1);
  each(x, [&](int S, int T, int s, int t) { x(S, T, s, t) = S < psi.R ? psi(S, T, s, t) : 0; });
  return x;
}
} // namespace
// The basis matrices have no entries in their diagonal 2x2 blocks and square to one, so the lower
// two rows follow from the upper two and can be dropped.
Value spinProject(int mu, int sign, const Value& psi) { return rows(2, onePlusGamma(mu, sign) * psi); }
// Padding h with zero rows and applying the same matrix returns h in the upper rows and the
// dropped rows below, if mu and sign are those of the projection.
Value spinReconstruct(int mu, int sign, const Value& h) { return onePlusGamma(mu, sign) * rows(4, h); }
// gamma(15) is diagonal, so this keeps spin rows 0 and 1 and clears 2 and 3; the minus projector
// does the reverse.
Value chiralProjectPlus(const Value& x) { return Value(0.5) * (x + gamma(15) * x); }
Value chiralProjectMinus(const Value& x) { return Value(0.5) * (x - gamma(15) * x); }

namespace {
// For indices 0 to 2: (0, 1, 2) gives 1 * 2 * 1 / 2 = 1, (0, 2, 1) gives -1, and a repeated index
// gives 0.
double epsilon(int a, int b, int c) { return (b - a) * (c - a) * (c - b) / 2.; }

// Two colour matrices, joined in their rows and in their columns.
Number join(const Value& x, int S1, int T1, const Value& y, int S2, int T2, int s, int t)
{
  // The row s of the result comes from the columns of x and y, the column t from their rows. Two
  // unit matrices give 2 on the diagonal.
  Number sum = 0;
  for (int k = 0; k < 3; ++k)
    for (int l = 0; l < 3; ++l)
      for (int m = 0; m < 3; ++m)
        for (int n = 0; n < 3; ++n) sum += epsilon(s, m, n) * epsilon(t, k, l) * x(S1, T1, k, m) * y(S2, T2, l, n);
  return sum;
}
// The same summed over N, where at(S, T, N) gives the four spin indices.
template <class F> Value contract(const Value& x, const Value& y, F at)
{
  Value z(4, 4, 3, 3);
  each(z, [&](int S, int T, int s, int t) {
    for (int N = 0; N < 4; ++N) {
      const auto [S1, T1, S2, T2] = at(S, T, N);
      z(S, T, s, t) += join(x, S1, T1, y, S2, T2, s, t);
    }
  });
  return z;
}
using Spins = std::array<int, 4>;
} // namespace
Value quarkContractXX(const Value& x, const Value& y)
{
  Value z(1, 1, 3, 3);
  each(z, [&](int, int, int s, int t) { z(0, 0, s, t) = join(x, 0, 0, y, 0, 0, s, t); });
  return z;
}
// The digits in these names tell which two of the four spin indices (row and column of x, row and
// column of y) are summed; the other two become S and T in that order.
Value quarkContract12(const Value& x, const Value& y)
{
  return contract(x, y, [](int S, int T, int N) { return Spins{N, N, S, T}; });
}
Value quarkContract13(const Value& x, const Value& y)
{
  return contract(x, y, [](int S, int T, int N) { return Spins{N, S, N, T}; });
}
Value quarkContract14(const Value& x, const Value& y)
{
  return contract(x, y, [](int S, int T, int N) { return Spins{N, S, T, N}; });
}
Value quarkContract24(const Value& x, const Value& y)
{
  return contract(x, y, [](int S, int T, int N) { return Spins{S, N, T, N}; });
}

Value colorContract(const Value& x, const Value& y, const Value& z)
{
  Number sum = 0;
  // Counts through index triples as base-3 digits: abc = 5 is a = 0, b = 1, c = 2. Vectors have no
  // column triple, so def runs once and the second epsilon is left out.
  for (int abc = 0; abc < 27; ++abc)
    for (int def = 0; def < (x.c == 1 ? 1 : 27); ++def) {
      const int a = abc / 9, b = abc / 3 % 3, c = abc % 3, d = def / 9, e = def / 3 % 3, f = def % 3;
      const double sign = epsilon(a, b, c) * (x.c == 1 ? 1 : epsilon(d, e, f));
      if (sign != 0) sum += sign * x(0, 0, a, d) * y(0, 0, b, e) * z(0, 0, c, f);
    }
  return sum;
}

void Target::operator=(const Value& x)
{
  // The target's own flag outlives the assignment, whatever the kind of x.
  const bool integer = now.integer;
  now = shapedLike(now, x);
  now.integer = integer;
}
// Writes one spin component in place, so the target must already have its full shape.
void pokeSpin(Target& t, const Value& x, int row, int column)
{
  each(x, [&](int, int, int r, int c) { t.now(row, column, r, c) = x(0, 0, r, c); });
}
void pokeColor(Target& t, const Value& x, int row, int column)
{
  each(x, [&](int R, int C, int, int) { t.now(R, C, row, column) = x(R, C, 0, 0); });
}

} // namespace reference
