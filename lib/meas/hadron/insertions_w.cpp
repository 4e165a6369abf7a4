#include "meas/hadron/insertions_w.h"

#include "util/ferm/gammasgn_w.h"
#include "wren_lanes_sites.h"

namespace Kestrel {
LatticePropagator withSourceGamma(const LatticePropagator& B, int g) { return Real(gammaSgn(g, g)) * (B * Gamma(g)); }

// Element (s, t) is the inner product of row t of B and row s of F. As lists of real numbers, its real part is B . F
// and its imaginary part (i B) . F.
SpinMatrixOf<double> openSpins(const PropagatorSite& B, const PropagatorSite& F)
{
  constexpr int sums = numbers<SpinMatrixOf<double>>, rowLength = Ns * Nc * Nc;
  const auto row = [](const PropagatorSite& q, int s, int k) { return ComplexLanes::load(reinterpret_cast<const RComplex<double>*>(&q) + s * rowLength + k); };

  Lanes sum[sums];
  for (int s = 0; s < Ns; s += 2) { // half of the sums leave registers for the factors
    Lanes half[2][Ns][2] = {};
    for (int k = 0; k < rowLength; k += complexLaneCount)
#pragma GCC unroll 4
      for (int t = 0; t < Ns; ++t) {
        const ComplexLanes b = row(B, t, k), ib = addTimesPowerOfI(ComplexLanes{}, 1, b);
        for (int r = 0; r < 2; ++r) {
          half[r][t][0] += b.numbers * row(F, s + r, k).numbers;
          half[r][t][1] += ib.numbers * row(F, s + r, k).numbers;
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
