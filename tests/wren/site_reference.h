// A second arithmetic of site values, to test formulas against: every value is a plain complex matrix over spin and
// colour, every operation its definition in indices. Nothing here is shared with the library.
#pragma once

#include <array>
#include <complex>
#include <concepts>

namespace reference {

using Number = std::complex<double>;

// One site value of any kind, from a number to a propagator. The extents give the meaning of the
// storage, so two values can be compared entry by entry only if their shapes agree.
struct Value
{
  int R = 1, C = 1, r = 1, c = 1; // spin rows and columns, colour rows and columns; vectors have one column
  bool integer = false;           // divides without a remainder
  // Room for the largest shape, 4 * 4 * 3 * 3 = 144. Starting at zero matters: products and traces
  // add into a newly shaped value.
  std::array<Number, 144> a{};

  Value() = default;
  template <std::floating_point T> Value(T x) { a[0] = x; }
  // Any integral type, bool included, sets the flag, so a literal 2 divides differently from 2.0.
  template <std::integral T> Value(T x) : integer(true) { a[0] = x; }
  Value(Number x) { a[0] = x; }
  // Gives a zero value of that shape, not flagged integer.
  Value(int R, int C, int r, int c) : R(R), C(C), r(r), c(c) {}

  int size() const { return R * C * r * c; }
  // For operations on plain numbers: the imaginary part and all other entries are ignored.
  double plain() const { return a[0].real(); }
  // The colour column runs fastest and the spin row slowest. In a 4x4 by 3x3 value, (1, 2, 0, 1)
  // is entry ((1 * 4 + 2) * 3 + 0) * 3 + 1 = 55. Indices are not checked against the extents.
  Number& operator()(int S, int T, int s, int t) { return a[((S * C + T) * r + s) * c + t]; }
  const Number& operator()(int S, int T, int s, int t) const { return a[((S * C + T) * r + s) * c + t]; }
};

Value operator+(const Value& x, const Value& y);
Value operator-(const Value& x, const Value& y);
Value operator*(const Value& x, const Value& y);
Value operator/(const Value& x, const Value& y);
Value operator-(const Value& x);

// Of plain numbers.
Value onNumbers(double (*f)(double, double), const Value& x, const Value& y, bool integer);
// The lambda's double parameters hide the Value parameters of the same names, so the result
// expression is ordinary arithmetic on doubles. It captures nothing, which lets it convert to the
// function pointer that onNumbers takes.
#define REFERENCE_NUMBERS(name, result, integer)                                                                       \
  inline Value name(const Value& x, const Value& y)                                                                    \
  {                                                                                                                    \
    return onNumbers([](double x, double y) -> double { return result; }, x, y, integer);                              \
  }
// The quotient is cut towards zero, so the remainder has the sign of x: -7 % 3 is -7 - (-2) * 3 =
// -1. Here y must not be zero.
REFERENCE_NUMBERS(operator%, int(x) - int(x / y) * int(y), true)
REFERENCE_NUMBERS(operator<, x < y, true)
REFERENCE_NUMBERS(operator>, x > y, true)
REFERENCE_NUMBERS(operator<=, x <= y, true)
REFERENCE_NUMBERS(operator>=, x >= y, true)
REFERENCE_NUMBERS(operator==, x == y, true)
REFERENCE_NUMBERS(operator!=, x != y, true)
REFERENCE_NUMBERS(operator&&, x&& y, true)
REFERENCE_NUMBERS(operator&, int(x) & int(y), true)
REFERENCE_NUMBERS(operator|, int(x) | int(y), true)
REFERENCE_NUMBERS(operator<<, int(x) << int(y), true)
REFERENCE_NUMBERS(pow, std::pow(x, y), false)
REFERENCE_NUMBERS(atan2, std::atan2(x, y), false)
#undef REFERENCE_NUMBERS
#define REFERENCE_FUNCTION(name)                                                                                       \
  inline Value name(const Value& x) { return std::name(x.plain()); }
REFERENCE_FUNCTION(sqrt)
REFERENCE_FUNCTION(fabs)
REFERENCE_FUNCTION(sin)
REFERENCE_FUNCTION(cos)
REFERENCE_FUNCTION(exp)
REFERENCE_FUNCTION(acos)
REFERENCE_FUNCTION(floor)
#undef REFERENCE_FUNCTION

Value real(const Value& x);
Value imag(const Value& x);
Value conj(const Value& x);
Value timesI(const Value& x);
Value timesMinusI(const Value& x);
// Only the real parts of x and y enter.
inline Value cmplx(const Value& x, const Value& y) { return Number(x.plain(), y.plain()); }

Value transposeSpin(const Value& x);
Value transposeColor(const Value& x);
// The two swaps touch different index pairs, so their order does not matter.
inline Value transpose(const Value& x) { return transposeSpin(transposeColor(x)); }
inline Value adj(const Value& x) { return conj(transpose(x)); }
Value traceSpin(const Value& x);
Value traceColor(const Value& x);
inline Value trace(const Value& x) { return traceSpin(traceColor(x)); }

Value localInnerProduct(const Value& x, const Value& y);
// real() drops the imaginary part but the result is still stored as a complex number.
inline Value localInnerProductReal(const Value& x, const Value& y) { return real(localInnerProduct(x, y)); }
inline Value localNorm2(const Value& x) { return localInnerProductReal(x, x); }
Value outerProduct(const Value& x, const Value& y);
// Both branches are computed before the call; the chosen one is returned with its own shape and
// flag.
inline Value where(const Value& condition, const Value& x, const Value& y) { return condition.plain() != 0 ? x : y; }

Value peekSpin(const Value& x, int row, int column = 0);
Value peekColor(const Value& x, int row, int column = 0);

Value gamma(int n); // the product of the basis matrices by the bits of n
// mu counts directions from 0 to 3 and sign is 1 or -1. The projected h has two spin rows, which
// spinReconstruct expects back.
Value spinProject(int mu, int sign, const Value& psi);
Value spinReconstruct(int mu, int sign, const Value& h);
Value chiralProjectPlus(const Value& x);
Value chiralProjectMinus(const Value& x);

Value quarkContractXX(const Value& x, const Value& y);
Value quarkContract12(const Value& x, const Value& y);
Value quarkContract13(const Value& x, const Value& y);
Value quarkContract14(const Value& x, const Value& y);
Value quarkContract24(const Value& x, const Value& y);
Value colorContract(const Value& x, const Value& y, const Value& z);

// A site that is assigned to: it keeps its kind, and a number given to a matrix is that multiple of the unit matrix.
struct Target
{
  Value now;

  void operator=(const Value& x);
  // The compound forms compute a full value first and then assign it through operator=, so the
  // target keeps its integer flag. Adding a number to a matrix changes its diagonal only, through
  // the widening in operator+.
  void operator+=(const Value& x) { *this = now + x; }
  void operator-=(const Value& x) { *this = now - x; }
  void operator*=(const Value& x) { *this = now * x; }
  void operator/=(const Value& x) { *this = now / x; }
  void operator&=(const Value& x) { *this = now & x; }
  void operator|=(const Value& x) { *this = now | x; }
  // Value has no operator>>, so the shift is done on ints here.
  void operator>>=(const Value& x) { *this = Value(int(now.plain()) >> int(x.plain())); }
};
// Unlike an assignment, poking leaves all other components of the target as they were.
void pokeSpin(Target& t, const Value& x, int row, int column = 0);
void pokeColor(Target& t, const Value& x, int row, int column = 0);

} // namespace reference
