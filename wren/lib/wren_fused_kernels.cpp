/*
 * Computes scaled sums of vectors in single passes over flat arrays of doubles, where a complex
 * number is its real part followed by its imaginary part. The plain functions apply one formula to
 * 3n complex numbers through eachComplex. The kernels made by the macros go through eachSite,
 * which walks n sites of 24 doubles and gives the first 12 and the last 12 formulas of their own.
 * Formulas are passed as template arguments, so the compiler can inline them into the loops.
 */
#include "wren_fused_kernels.h"

#include "wren_sitearithmetic.h"

#include <cstring>

namespace Wren {
namespace {

using C = RComplex<double>;

// z = f(x, y) for n complex numbers.
template <class F> WREN_INLINE void eachComplex(double* z, const double* x, const double* y, long n, F f)
{
#pragma GCC ivdep
  for (long i = 0; i < 2 * n; i += 2) {
    const C r = f(C(x[i], x[i + 1]), C(y[i], y[i + 1]));
    z[i] = r.real();
    z[i + 1] = r.imag();
  }
}

struct Keep // x alone: nothing to do in place
{
};

template <class F> WREN_INLINE void eachOfHalf(double* z, const double* x, const double* y, F f)
{
  // Keep cannot be called, so the arithmetic must be dropped at compile time for it. The copy that
  // remains is skipped where z is x, as memcpy must not get overlapping ranges.
  if constexpr (!std::is_same_v<F, Keep>) {
    // All six results are gathered before z is written, so z may also be x or y.
    double r[12];
#pragma GCC unroll 6
    for (int i = 0; i < 12; i += 2) {
      const C c = f(C(x[i], x[i + 1]), C(y[i], y[i + 1]));
      r[i] = c.real();
      r[i + 1] = c.imag();
    }
    std::memcpy(z, r, sizeof r);
  } else if (z != x)
    std::memcpy(z, x, 12 * sizeof(double));
}

// For n sites: z = upper(x, y) in spin components 0 and 1, lower(x, y) in 2 and 3.
template <class Upper, class Lower>
WREN_INLINE void eachSite(double* z, const double* x, const double* y, int n, Upper upper, Lower lower)
{
  for (int i = 0; i < n; ++i, z += 24, x += 24, y += 24) {
    eachOfHalf(z, x, y, upper);
    eachOfHalf(z + 12, x + 12, y + 12, lower);
  }
}

} // namespace

void vscal(double* z, const double* a, const double* x, int n)
{
  // The second operand is unused, so x fills its place. The factor is copied before the loop, and
  // no store to z can change it.
  eachComplex(z, x, x, 3L * n, [a = *a](C x, C) { return a * x; });
}
void vaxpy3(double* z, const double* a, const double* x, const double* y, int n)
{
  eachComplex(z, x, y, 3L * n, [a = *a](C x, C y) { return a * x + y; });
}
void vaxmy3(double* z, const double* a, const double* x, const double* y, int n)
{
  eachComplex(z, x, y, 3L * n, [a = *a](C x, C y) { return a * x - y; });
}
void vcaxpy3(double* z, const double* a, const double* x, const double* y, int n)
{
  // Here a points to two doubles, the real and the imaginary part.
  eachComplex(z, x, y, 3L * n, [a = C(a[0], a[1])](C x, C y) { return a * x + y; });
}

// Each kernel by what it computes in the upper and in the lower components.
#define WREN_FORMULA(formula) [=]([[maybe_unused]] C x, [[maybe_unused]] C y) { return formula; }
// The formulas name a, which exists only inside the body made here. This macro takes whole
// callables, so that Keep() can stand for a half; the next one takes bare formulas.
#define WREN_KERNEL_A(name, upper, lower)                                                                              \
  void name(double* z, const double* pa, const double* x, const double* y, int n)                                      \
  {                                                                                                                    \
    const double a = *pa;                                                                                              \
    eachSite(z, x, y, n, upper, lower);                                                                                \
  }
#define WREN_KERNEL_AB(name, upper, lower)                                                                             \
  void name(double* z, const double* pa, const double* x, const double* pb, const double* y, int n)                    \
  {                                                                                                                    \
    const double a = *pa, b = *pb;                                                                                     \
    eachSite(z, x, y, n, WREN_FORMULA(upper), WREN_FORMULA(lower));                                                    \
  }

// With a = 2, x = 3 and y = 1, this gives 5 in the upper half and 6 in the lower.
WREN_KERNEL_A(axmyz_g5ProjPlus, WREN_FORMULA(a* x - y), WREN_FORMULA(a* x))
WREN_KERNEL_A(xpayz_g5ProjPlus, WREN_FORMULA(x + a * y), Keep())
WREN_KERNEL_A(xmayz_g5ProjPlus, WREN_FORMULA(x - a * y), Keep())
WREN_KERNEL_A(xmayz_g5ProjMinus, Keep(), WREN_FORMULA(x - a * y))
WREN_KERNEL_A(xmayz_g5, WREN_FORMULA(x - a * y), WREN_FORMULA(x + a * y))
WREN_KERNEL_A(xpayz_ig5, WREN_FORMULA(x + a * timesI(y)), WREN_FORMULA(x - a * timesI(y)))
WREN_KERNEL_A(xmayz_ig5, WREN_FORMULA(x - a * timesI(y)), WREN_FORMULA(x + a * timesI(y)))

WREN_KERNEL_AB(axpbyz_g5ProjPlus, a* x + b * y, a* x)
WREN_KERNEL_AB(axpbyz_g5ProjMinus, a* x, a* x + b * y)
WREN_KERNEL_AB(axmbyz_g5ProjPlus, a* x - b * y, a* x)
WREN_KERNEL_AB(axmbyz_g5ProjMinus, a* x, a* x - b * y)
WREN_KERNEL_AB(axpbyz_g5, a* x + b * y, a* x - b * y)
WREN_KERNEL_AB(g5_axmbyz, a* x - b * y, b* y - a * x)
WREN_KERNEL_AB(axpbyz_ig5, a* x + b * timesI(y), a* x - b * timesI(y))
WREN_KERNEL_AB(axmbyz_ig5, a* x - b * timesI(y), a* x + b * timesI(y))

} // namespace Wren
