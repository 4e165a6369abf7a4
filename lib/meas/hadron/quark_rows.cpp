#include "meas/hadron/quark_rows.h"

#include "util/ferm/gammasgn_w.h"
#include "wren_lanes_sites.h"

namespace Kestrel {
namespace {
constexpr int spinLength = Ns * Nc, rowLength = Ns * spinLength; // the numbers of one sink spin in a row, and all

WREN_INLINE ComplexLanes lanesOf(const QuarkRows& q, int a, int k)
{
  return ComplexLanes::load(reinterpret_cast<const RComplex<double>*>(&q) + a * rowLength + k);
}

WREN_INLINE ComplexLanes timesI(const ComplexLanes& z) { return addTimesPowerOfI(ComplexLanes{}, 1, z); }

// Meanwhile the next site comes from the memory, whose own guesses are lost among the streams of several paths.
void multiply(QuarkRows& product, const PColorMatrix<RComplex<double>, Nc> u, const QuarkRows& F, const QuarkRows& next)
{
  for (int k = 0; k < rowLength; k += complexLaneCount) {
    const ComplexLanes f[Nc] = {lanesOf(F, 0, k), lanesOf(F, 1, k), lanesOf(F, 2, k)};
    for (int a = 0; a < Nc; ++a) {
      __builtin_prefetch(numbersOf(next) + 2 * (Nc * k + a * complexLaneCount), 0, 2);
      RowSum<ComplexLanes> sum(u.elem(a, 0), f[0]);
      for (int c = 1; c < Nc; ++c) sum.add(u.elem(a, c), f[c]);
      sum.value().store(reinterpret_cast<RComplex<double>*>(&product) + a * rowLength + k);
    }
  }
}
} // namespace

LatticeQuarkRows byColorRows(const LatticePropagator& F)
{
  LatticeQuarkRows rows;
  forEachSite(all, [&](int i) {
    for (int a = 0; a < Nc; ++a)
      for (int s = 0; s < Ns; ++s)
        for (int t = 0; t < Ns; ++t)
          for (int b = 0; b < Nc; ++b) rows.elem(i).elem(a).elem(s, t).elem(b) = F.elem(i).elem(s, t).elem(a, b);
  });
  return rows;
}

CarriedQuark::CarriedQuark(const LatticeColorMatrix& link, const LatticeQuarkRows& F, int isign, int mu)
    : F(&F), link(&link), from(std::in_place, F, isign, mu)
{
  from->wait();
}

const QuarkRows& CarriedQuark::at(int i, QuarkRows& scratch) const
{
  if (!link) return F->elem(i);
  const int next = std::min(i + 1, Layout::sitesOnNode() - 1);
  for (const int line : {0, 8, 16}) __builtin_prefetch(numbersOf(link->elem(next)) + line);
  multiply(scratch, link->elem(i).elem(), from->at(i), from->at(next));
  return scratch;
}

LatticeQuarkRows withSourceGamma(const LatticePropagator& B, int g)
{
  return byColorRows(Real(gammaSgn(g, g)) * (B * Gamma(g)));
}

// Element (s, t) is the inner product of the numbers of B with sink spin t and those of F with sink spin s. As lists of
// real numbers, its real part is B . F and its imaginary part (i B) . F.
SpinMatrixOf<double> openSpins(const QuarkRows& B, const QuarkRows& F)
{
  constexpr int together = laneCount == 8 ? 2 : 1; // spins of F whose sums fill half of the registers
  SpinMatrixOf<double> M;
  for (int first = 0; first < Ns; first += together) {
    Lanes sum[together * Ns * 2] = {};
    for (int a = 0; a < Nc; ++a)
      for (int k = 0; k < spinLength; k += complexLaneCount)
        unrolled<Ns>([&](int t) WREN_INLINE_LAMBDA {
          const ComplexLanes b = lanesOf(B, a, t * spinLength + k), ib = timesI(b);
          for (int s = 0; s < together; ++s) {
            const Lanes f = lanesOf(F, a, (first + s) * spinLength + k).numbers;
            sum[2 * (Ns * s + t)] += b.numbers * f;
            sum[2 * (Ns * s + t) + 1] += ib.numbers * f;
          }
        });

    // The sums over the lanes of several vectors, as one vector.
    unrolled<together * Ns * 2 / laneCount>([&](int v) WREN_INLINE_LAMBDA {
      std::array<Lanes, laneCount> lanes;
      for (int l = 0; l < laneCount; ++l) lanes[l] = sum[v * laneCount + l];
      transpose(lanes);
      for (int l = 1; l < laneCount; ++l) lanes[0] += lanes[l];
      std::memcpy(numbersOf(M) + 2 * Ns * first + v * laneCount, &lanes[0], sizeof(Lanes));
    });
  }
  return M;
}
} // namespace Kestrel
