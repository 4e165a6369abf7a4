// Field formulas against hand-written loops over raw doubles, in cache and from memory, on one process or several.
// A ratio below 0.9 is a defect of the library.
#include "wren.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <functional>

using namespace Wren;

namespace {

// Library formulas on fields are timed beside plain loops over the same doubles, and a table shows
// nanoseconds a site for both, the formula's GFlop/s and loop time over formula time. main runs
// measure on a small lattice and then on a large one. measure fills fields with Gaussian numbers
// and hands compare a formula and its loop as lambdas, or show a formula alone. Both time them
// through bestTimes, which lets the calls take turns. Formula and loop of a pair overwrite the
// same target or the same sink.
double seconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

// --- The loops that anyone would write: N x K times K x M complex matrices, and sums ---

template <int N, int K, int M, bool adjoint = false>
WREN_INLINE void product(double* __restrict c, const double* __restrict a, const double* __restrict b)
{
  for (int i = 0; i < N; ++i)
    for (int j = 0; j < M; ++j) {
      double re = 0, im = 0;
      for (int k = 0; k < K; ++k) {
        // The adjoint trades row and column of a, and xi below flips the sign of the imaginary
        // part. With N = K = 3, i = 1 and k = 2 the plain product reads element 5, doubles 10 and
        // 11, and the adjoint reads element 7, doubles 14 and 15.
        const double* x = a + 2 * (adjoint ? k * N + i : i * K + k);
        const double* y = b + 2 * (k * M + j);
        const double xi = adjoint ? -x[1] : x[1];
        re += x[0] * y[0] - xi * y[1];
        im += x[0] * y[1] + xi * y[0];
      }
      c[2 * (i * M + j)] = re;
      c[2 * (i * M + j) + 1] = im;
    }
}
// A colour matrix times each of n colour vectors (M = 1) or matrices (M = 3).
template <int n, int M> WREN_INLINE void links(double* c, const double* u, const double* x)
{
  // A 3 x M complex block takes 6 M doubles, so links<4, 1> steps by 6 through the 24 of a spinor
  // and links<16, 3> by 18 through the 288 of a propagator.
  for (int s = 0; s < n; ++s) product<3, 3, M>(c + 6 * M * s, u, x + 6 * M * s);
}
// Spin matrices of colour matrices.
WREN_INLINE void propagators(double* __restrict c, const double* __restrict a, const double* __restrict b)
{
  for (int i = 0; i < 4; ++i)
    for (int j = 0; j < 4; ++j) {
      double sum[18] = {};
      for (int k = 0; k < 4; ++k) {
        double term[18];
        product<3, 3, 3>(term, a + 18 * (4 * i + k), b + 18 * (4 * k + j));
        for (int n = 0; n < 18; ++n) sum[n] += term[n];
      }
      std::copy(sum, sum + 18, c + 18 * (4 * i + j));
    }
}
double sumOfProducts(const double* x, const double* y, long n)
{
  // Sixteen separate sums can go into vector registers, where a single one would tie the compiler
  // to the order of the additions. n must be a multiple of 16, or the last round reads past the
  // end: 128 sites of 24 doubles give 3072 = 192 * 16.
  double sum[16] = {};
  for (long i = 0; i < n; i += 16)
    for (int c = 0; c < 16; ++c) sum[c] += x[i + c] * y[i + c];
  double total = 0;
  for (double s : sum) total += s;
  return total;
}

double sumOfComplexProducts(const double* x, const double* y, long n)
{
  double re[16] = {}, im[16] = {};
  for (long i = 0; i < n; i += 16)
    for (int c = 0; c < 16; ++c) {
      re[c] += x[i + c] * y[i + c];
      // c ^ 1 pairs each real part with the imaginary part beside it, and the other way round. Odd
      // c hold x.im * y.re, which conj(x) * y subtracts, hence the sign in the loop below.
      im[c] += x[i + c] * y[i + (c ^ 1)];
    }
  double total = 0;
  for (int c = 0; c < 16; ++c) total += re[c] + (c % 2 ? -im[c] : im[c]);
  return total;
}
void axpy(double* z, double a, const double* x, const double* y, long n)
{
#pragma GCC ivdep
  for (long i = 0; i < n; ++i) z[i] = a * x[i] + y[i];
}

// --- Measuring ---

volatile double sink;

// Best times of a call of each f, measured in turn; each goes first as often as the others.
template <class... F> std::array<double, sizeof...(F)> bestTimes(F... f)
{
  constexpr int N = sizeof...(F);
  // Small lattices repeat the call until the clock can resolve it: 128 sites give 1562 calls,
  // 98304 sites give 2, and beyond 200000 sites one call remains.
  const int V = Layout::sitesOnNode(), repeat = std::max(1, 200000 / V);
  const std::function<void()> calls[N] = {f...};
  std::array<double, N> best;
  best.fill(1e9);
  for (int turn = 0; turn < 12 * N; ++turn) {
    // Adding turn / N shifts the order by one after each round. Two calls run as 0 1 1 0 and so
    // on, so neither always finds the cache as the other left it.
    const int which = (turn + turn / N) % N;
    const double start = seconds();
    for (int r = 0; r < repeat; ++r) calls[which]();
    best[which] = std::min(best[which], (seconds() - start) / repeat / V);
  }
  return best;
}

template <class F, class G> void compare(const char* name, double flopsPerSite, F formula, G loop)
{
  const auto [t, plain] = bestTimes(formula, loop);
  if (Layout::primaryNode())
    std::printf("%-30s %8.1f %8.1f %10.2f %8.2f\n", name, t * 1e9, plain * 1e9, flopsPerSite / t * 1e-9, plain / t);
}
template <class F> void show(const char* name, double flopsPerSite, F formula)
{
  const auto [t] = bestTimes(formula);
  if (Layout::primaryNode()) std::printf("%-30s %8.1f %8s %10.2f\n", name, t * 1e9, "", flopsPerSite / t * 1e-9);
}

template <class T> OLattice<T> randomField()
{
  OLattice<T> x;
  gaussian(x);
  return x;
}

void measure(const char* where, int x, int y, int z, int t)
{
  multi1d<int> L(Nd);
  // Time grows with the number of processes, which keeps x * y * z * t sites on each.
  L[0] = x, L[1] = y, L[2] = z, L[3] = t * Layout::numNodes();
  Layout::setLattSize(L);
  Layout::create();
  const int V = Layout::sitesOnNode();
  if (Layout::primaryNode())
    std::printf("\n%s, %d sites a process\n%-30s %8s %8s %10s %8s\n", where, V, "", "ns/site", "loop", "GFlop/s",
                "ratio");

  // f(target, left, right) at every site, whose values are so many doubles apart.
  const auto each = [V](auto* c, int nc, const auto* a, int na, const auto* b, int nb, auto f) {
    for (long i = 0; i < V; ++i) f(c + nc * i, a + na * i, b + nb * i);
  };
  // The loops treat a whole field as one array from the first double of site 0, so they need the
  // sites in a row without gaps.
  const auto raw = [](auto& field) { return numbersOf(field.elem(0)); };
  const Real a = 0.7;
  {
    const auto u = randomField<ColorMatrixOf<double>>(), v = randomField<ColorMatrixOf<double>>();
    auto w = u;
    // An element takes three complex products of 6 operations and two complex sums of 2, together
    // 22, and nine elements make 198.
    compare(
        "u * v", 198, [&] { w = u * v; }, [&] { each(raw(w), 18, raw(u), 18, raw(v), 18, product<3, 3, 3>); });
    compare(
        "adj(u) * v", 198, [&] { w = adj(u) * v; },
        [&] { each(raw(w), 18, raw(u), 18, raw(v), 18, product<3, 3, 3, true>); });
  }
  {
    const auto u = randomField<ColorMatrixOf<double>>();
    const auto psi = randomField<SpinVectorOf<double>>(), phi = randomField<SpinVectorOf<double>>();
    auto chi = psi;
    compare(
        "u * psi", 264, [&] { chi = u * psi; }, [&] { each(raw(chi), 24, raw(u), 18, raw(psi), 24, links<4, 1>); });
    compare(
        "a * x + y", 48, [&] { chi = a * psi + phi; },
        [&] { axpy(raw(chi), toDouble(a), raw(psi), raw(phi), 24L * V); });
    // Storing into the volatile sink keeps the compiler from dropping a sum that nobody reads.
    compare(
        "norm2", 48, [&] { sink = toDouble(norm2(psi)); }, [&] { sink = sumOfProducts(raw(psi), raw(psi), 24L * V); });
    compare(
        "innerProduct", 96, [&] { sink = *numbersOf(innerProduct(psi, phi).elem()); },
        [&] { sink = sumOfComplexProducts(raw(psi), raw(phi), 24L * V); });
    show("Gamma(n) * psi", 0, [&] { chi = Gamma(5) * psi; });
  }
  {
    const auto u = randomField<ColorMatrixOf<double>>();
    const auto p = randomField<PropagatorOf<double>>(), q = randomField<PropagatorOf<double>>();
    auto r = p;
    compare(
        "u * prop", 3168, [&] { r = u * p; }, [&] { each(raw(r), 288, raw(u), 18, raw(p), 288, links<16, 3>); });
    // Each of 16 spin elements needs four colour products and three sums of 18 doubles: 16 * (4 *
    // 198 + 3 * 18) = 13536.
    compare(
        "prop * prop", 13536, [&] { r = p * q; }, [&] { each(raw(r), 288, raw(p), 288, raw(q), 288, propagators); });
    show("Gamma(n) * prop", 0, [&] { r = Gamma(5) * p; });
    show("quarkContract13(prop, prop)", 18432, [&] { r = quarkContract13(p, q); });
    LatticeComplex c;
    show("trace(adj(prop) G prop G)", 1152, [&] { c = trace(adj(p) * Gamma(5) * q * Gamma(3)); });
  }
}

} // namespace

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  measure("In cache", 4, 4, 4, 2);
  // The fields of the first call end with it, so none is left when this one changes the layout.
  measure("From memory", 16, 16, 16, 24);
  Wren_finalize();
}
