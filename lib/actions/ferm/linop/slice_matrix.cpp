/*
 * Does the algebra of the slice matrices and applies them to fermion fields. Entries lie in one
 * array, the whole plus matrix before the minus one, each row by row, and sums, products,
 * transposes and inverses treat the chiralities separately. Operators combine their matrices once
 * at set-up; apply and addTo then share one loop over the sites.
 */
#include "slice_matrix.h"

#include <algorithm>
#include <cmath>

namespace Kestrel {
// Runs in the constructor before entries gets its size, so that 2 * N5 * N5 cannot overflow an
// int, as it would from N5 = 32768 on.
int SliceMatrix::checkedSize(int N5)
{
  if (N5 > mostSlices)
    abortRun("A five-dimensional action can have at most " + std::to_string(mostSlices) + " slices: N5 is " +
             std::to_string(N5));
  return N5;
}

SliceMatrix::SliceMatrix(int N5, double diagonal) : N5(checkedSize(N5)), entries(2 * N5 * N5)
{
  for (int s = 0; s < N5; ++s) add(s, s, diagonal);
}

SliceMatrix::SliceMatrix(const multi1d<Real>& diagonal) : SliceMatrix(diagonal.size())
{
  for (int s = 0; s < N5; ++s) add(s, s, toDouble(diagonal[s]));
}

// gamma5 is 1 on plus and -1 on minus. For example, a = b = 0.5 adds 1 to the plus entry and 0 to
// the minus one, which is P+.
void SliceMatrix::add(int row, int column, double a, double b)
{
  (*this)(plus, row, column) += a + b;
  (*this)(minus, row, column) += a - b;
}

bool SliceMatrix::isBlindToChirality() const
{
  // The comparison is exact, so entries that differ by rounding count as different.
  const auto middle = entries.begin() + N5 * N5;
  return std::equal(entries.begin(), middle, middle);
}

SliceMatrix operator+(SliceMatrix X, const SliceMatrix& Y)
{
  // Both matrices need the same N5: the loop ends with the shorter one.
  std::ranges::transform(X.entries, Y.entries, X.entries.begin(), std::plus());
  return X;
}

SliceMatrix operator*(double a, SliceMatrix X)
{
  for (double& x : X.entries) x *= a;
  return X;
}

SliceMatrix operator*(const SliceMatrix& X, const SliceMatrix& Y)
{
  SliceMatrix XY(X.N5);
  for (const auto c : SliceMatrix::chiralities)
    for (int i = 0; i < X.N5; ++i)
      for (int k = 0; k < X.N5; ++k)
        for (int j = 0; j < X.N5; ++j) XY(c, i, j) += X(c, i, k) * Y(c, k, j);
  return XY;
}

SliceMatrix adjoint(const SliceMatrix& X)
{
  // The entries are real and P+ and P- are Hermitian, so transposing each chirality is enough.
  SliceMatrix transposed(X.N5);
  for (const auto c : SliceMatrix::chiralities)
    for (int i = 0; i < X.N5; ++i)
      for (int j = 0; j < X.N5; ++j) transposed(c, i, j) = X(c, j, i);
  return transposed;
}

// Gauss-Jordan with row exchanges on (X | 1), in extended precision.
SliceMatrix inverse(const SliceMatrix& X)
{
  const int N5 = X.N5;
  SliceMatrix result(N5);
  for (const auto c : SliceMatrix::chiralities) {
    std::vector rows(N5, std::vector<long double>(2 * N5));
    for (int i = 0; i < N5; ++i) {
      for (int j = 0; j < N5; ++j) rows[i][j] = X(c, i, j);
      rows[i][N5 + i] = 1;
    }
    for (int k = 0; k < N5; ++k) {
      const auto magnitude = [k](const auto& row) { return std::abs(row[k]); };
      // Brings up the largest entry of column k among the rows not yet used. Without it, the rows
      // (0 1) and (1 0) would give a zero pivot though the matrix has an inverse.
      std::swap(rows[k], *std::ranges::max_element(rows.begin() + k, rows.end(), {}, magnitude));
      const long double pivot = rows[k][k];
      // Zero, subnormal, infinite and NaN pivots all end the run here.
      if (!std::isnormal(pivot)) abortRun("The even-even block of the five-dimensional operator has no inverse");
      for (long double& x : rows[k]) x /= pivot;
      // factor is a copy because the step j = k overwrites rows[i][k]. Columns before k are
      // already zero in row k, so j can start there.
      for (int i = 0; i < N5; ++i)
        if (const long double factor = rows[i][k]; i != k)
          for (int j = k; j < 2 * N5; ++j) rows[i][j] -= factor * rows[k][j];
    }
    for (int i = 0; i < N5; ++i)
      for (int j = 0; j < N5; ++j) result(c, i, j) = rows[i][N5 + j];
  }
  return result;
}

namespace {
// Goes through the sites in runs whose slices all stay in the cache, so that each field is moved once.
void multiply(multi1d<LatticeFermion>& chi, bool keep, const SliceMatrix& X, const multi1d<LatticeFermion>& psi,
              const OrderedSubset& sites)
{
  // Sites are taken as one unbroken range. From 0 to 99 there are runs of 64 and 36 sites; with 24
  // real numbers per site, n is 1536 and then 864.
  constexpr int run = 64, half = Ns * Nc; // the real numbers of one chirality
  const int N5 = X.size();
  if (psi.size() < N5) Wren_error_exit("A field of %d slices for an operator of %d", psi.size(), N5);
  for (int first = sites.start(); first <= sites.end(); first += run) {
    const int n = 2 * half * std::min(run, sites.end() + 1 - first);
    for (int i = 0; i < N5; ++i) {
      double* __restrict const y = numbersOf(chi[i].elem(first));
      if (!keep) std::fill_n(y, n, 0.0);
      for (int j = 0; j < N5; ++j) {
        const double upper = X(X.plus, i, j), lower = X(X.minus, i, j);
        // Skips slices that do not couple, so a sparse matrix costs little more than its nonzero
        // entries.
        if (upper == 0 && lower == 0) continue;
        const double* const x = numbersOf(psi[j].elem(first));
        for (int site = 0; site < n; site += 2 * half)
          for (int k = 0; k < 2 * half; ++k) y[site + k] += (k < half ? upper : lower) * x[site + k];
      }
    }
  }
}
} // namespace

void SliceMatrix::apply(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi,
                        const OrderedSubset& sites) const
{
  ensureSlices(chi, N5);
  multiply(chi, false, *this, psi, sites);
}

void SliceMatrix::addTo(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi,
                        const OrderedSubset& sites) const
{
  // Unlike apply, this does not size chi, which must come with N5 slices.
  multiply(chi, true, *this, psi, sites);
}
} // namespace Kestrel
