#include "meas/hadron/insertions_w.h"

#include "util/ferm/gammasgn_w.h"
#include "util/gauge/lanes.h"

namespace Kestrel {
namespace {
constexpr int rowLength = numbers<PropagatorSite> / Ns; // all numbers with one spin at the sink
static_assert(rowLength % laneCount == 0);

WREN_INLINE Lanes lanesAt(const PropagatorSite& q, int row, int first)
{
  Lanes x;
  std::memcpy(&x, numbersOf(q) + row * rowLength + first, sizeof x);
  return x;
}

// Of complex numbers side by side.
template <int... l> WREN_INLINE Lanes timesI(const Lanes& z, std::integer_sequence<int, l...>)
{
  return __builtin_shufflevector(z, z, (l ^ 1)...) * Lanes{(l % 2 ? 1.0 : -1.0)...};
}
} // namespace

LatticePropagator withSourceGamma(const LatticePropagator& B, int g) { return Real(gammaSgn(g, g)) * (B * Gamma(g)); }

// Element (s, t) is the inner product of row t of B and row s of F. As lists of real numbers, its real part is B . F
// and its imaginary part (i B) . F.
SpinMatrixOf<double> openSpins(const PropagatorSite& B, const PropagatorSite& F)
{
  constexpr int sums = numbers<SpinMatrixOf<double>>;
  Lanes sum[sums];
  for (int s = 0; s < Ns; s += 2) { // half of the sums leave registers for the factors
    Lanes half[2][Ns][2] = {};
    for (int k = 0; k < rowLength; k += laneCount)
#pragma GCC unroll 4
      for (int t = 0; t < Ns; ++t) {
        const Lanes b = lanesAt(B, t, k), ib = timesI(b, std::make_integer_sequence<int, laneCount>());
        for (int r = 0; r < 2; ++r) {
          half[r][t][0] += b * lanesAt(F, s + r, k);
          half[r][t][1] += ib * lanesAt(F, s + r, k);
        }
      }
    std::memcpy(&sum[2 * Ns * s], half, sizeof half);
  }

  SpinMatrixOf<double> M;
  for (int first = 0; first < sums; first += laneCount) {
    std::array<Lanes, laneCount> rows;
    std::copy_n(&sum[first], laneCount, rows.begin());
    transpose(rows);
    for (int l = 1; l < laneCount; ++l) rows[0] += rows[l];
    std::memcpy(numbersOf(M) + first, &rows[0], sizeof(Lanes));
  }
  return M;
}
} // namespace Kestrel
