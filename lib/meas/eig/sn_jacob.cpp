/*
 * Works on the N by N matrix alone: sweeps over all pairs rotate away one off-diagonal element
 * after another, until a sweep finds none above the tolerance. A rotation can revive elements that
 * were cleared before, which is why sweeps are repeated. The rotations gather in U, and after the
 * sorting a single changeBasis() applies them to the vectors.
 */
#include "meas/eig/sn_jacob.h"

namespace Kestrel {
namespace {
// The small matrix, and the basis in which it stands: the vectors themselves are rotated once, at the end.
struct Jacobi
{
  explicit Jacobi(int N) : N(N), lambda(N), H(N * N), U(N * N)
  {
    for (int j = 0; j < N; ++j) U[j * N + j] = 1;
  }

  // Clears the element between j and i > j, and leaves the lower eigenvalue of the two at j.
  void rotate(int j, int i)
  {
    // z must not be 0, as s is divided by m; the test in sweep() ensures this. For lambda[j] = 2,
    // lambda[i] = 5 and m = 2, t = 4 / (3 + 5) = 0.5, and the two become 1 and 6. If h < 0, c and
    // s trade sizes, so that the lower value still ends at j.
    const std::complex<double> z = H[i * N + j];
    const double m = std::abs(z), h = lambda[i] - lambda[j];
    const double t = std::copysign(2 * m / (std::abs(h) + std::hypot(h, 2 * m)), h < 0 ? -1 : 1);
    const double norm = 1 / std::sqrt(1 + t * t), c = h >= 0 ? norm : t * norm, s = h >= 0 ? -t * norm : norm;

    const double low = c * c * lambda[j] + s * s * lambda[i] + 2 * m * s * c;
    lambda[i] = c * c * lambda[i] + s * s * lambda[j] - 2 * m * s * c;
    lambda[j] = low;

    const std::complex<double> e = s / m * z;
    // The pair holds both results before x or y changes, since each needs the old value of the
    // other.
    const auto mix = [&](auto& x, auto& y) { std::tie(x, y) = std::pair(c * x + conj(e) * y, c * y - e * x); };
    for (int l = 0; l < N; ++l) {
      mix(U[j * N + l], U[i * N + l]);
      if (l == i || l == j) continue;
      mix(H[j * N + l], H[i * N + l]);
      H[l * N + j] = conj(H[j * N + l]);
      H[l * N + i] = conj(H[i * N + l]);
    }
    H[i * N + j] = H[j * N + i] = 0;
  }

  void forEachPair(auto f)
  {
    for (int i = 1; i < N; ++i)
      for (int j = 0; j < i; ++j) f(j, i);
  }

  bool sweep(double tolerance) // whether it has rotated
  {
    bool rotated = false;
    forEachPair([&](int j, int i) {
      // Compares squares, which saves the roots: for eigenvalues 1 and 4 and a tolerance of 1e-3,
      // elements above 2e-3 are rotated. An element of 0 never passes.
      if (!(std::norm(H[i * N + j]) > std::abs(tolerance * tolerance * lambda[j] * lambda[i]))) return;
      rotate(j, i);
      rotated = true;
    });
    return rotated;
  }

  void sort()
  {
    // This order of pairs makes an insertion sort: 3, -1, 2 becomes -1, 3, 2 and then -1, 2, 3.
    // The columns of U move along with their eigenvalues.
    forEachPair([&](int j, int i) {
      if (!(std::abs(lambda[i]) < std::abs(lambda[j]))) return;
      std::swap(lambda[i], lambda[j]);
      std::swap_ranges(&U[j * N], &U[j * N] + N, &U[i * N]);
    });
  }

  const int N;
  std::vector<double> lambda;
  Coefficients H, U; // column by column; the diagonal of H is lambda
};
} // namespace

int SN_Jacob(VectorSet psi, int N, multi1d<Real>& lambda, multi1d<Complex>& off_diag, Real tolerance, int N_max,
             const OrderedSubset& s)
{
  Jacobi jacobi(N);
  const auto packed = [&](int j, int i) -> Complex& { return off_diag[i * (i - 1) / 2 + j]; };
  for (int i = 0; i < N; ++i) jacobi.lambda[i] = toDouble(lambda[i]);
  jacobi.forEachPair([&](int j, int i) {
    jacobi.H[i * N + j] = {toDouble(real(packed(j, i))), toDouble(imag(packed(j, i)))};
    jacobi.H[j * N + i] = conj(jacobi.H[i * N + j]);
  });

  int sweeps = 0;
  // The last sweep, which rotates nothing, counts too: a diagonal matrix gives 1.
  do
    if (++sweeps > N_max) Wren_error_exit("too many Jacobi iterations: %d\n", sweeps);
  while (jacobi.sweep(toDouble(tolerance)));
  WrenIO::cout << "Jacobi converged after " << sweeps << " iters" << std::endl;
  jacobi.sort();

  changeBasis(psi.first(N), jacobi.U, s);
  for (int i = 0; i < N; ++i) lambda[i] = jacobi.lambda[i];
  jacobi.forEachPair([&](int j, int i) { packed(j, i) = toComplex(jacobi.H[i * N + j]); });
  return sweeps;
}
} // namespace Kestrel
