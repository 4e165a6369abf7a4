#include "meas/glue/axial_loops.h"

#include "meas/gfix/axgauge.h"
#include "util/gauge/neighbors.h"

namespace Kestrel {
void LoopTable::sumOverNodes()
{
  if (!sums.empty()) Internal::globalSumArray(sums.data(), static_cast<int>(sums.size()));
}

multi1d<Real> LoopTable::mean(int row, double loopsPerSite)
{
  multi1d<Real> loops(lengths);
  for (int t = 0; t < lengths; ++t) loops[t] = (*this)[row][t] / (loopsPerSite * Nc * Layout::vol());
  return loops;
}

AxialLoops::AxialLoops(GaugeField links, int axis) : u(std::move(links)), axis(axis), lines(axis) { axGauge(u, axis); }

LatticeColorMatrix AxialLoops::link(LinkStep step) const
{
  return step.isign == FORWARD ? u[step.mu] : LatticeColorMatrix(adj(neighbor(u[step.mu], BACKWARD, step.mu)));
}

LatticeColorMatrix AxialLoops::prepend(LinkStep step, const LatticeColorMatrix& path) const
{
  if (step.isign == FORWARD) return u[step.mu] * neighbor(path, FORWARD, step.mu);
  return shift(adj(u[step.mu]) * path, BACKWARD, step.mu);
}

// A loop is Re tr S(x + (t + 1) axis) S(x)^dag, where beyond the edge S goes on as P S A^dag. So all lengths are the
// autocorrelation of S along the lines: 36 flops a site and length, from the cache.
void AxialLoops::add(std::span<double> sums, const LatticeColorMatrix& S, const LatticeColorMatrix& A, double weight)
{
  const int T = static_cast<int>(sums.size()), count = lines.count(), length = lines.length();
  slices.resize(std::size_t(length + T) * count);
  const auto slice = [&](int k) { return slices.data() + std::size_t(k) * count; };

  for (int k = 0; k < length; ++k)
    for (int line = 0; line < count; ++line) slice(k)[line] = S.elem(lines.site(line, k));
  for (int k = length; k < length + T; ++k) {
    lines.takeFromNext(slice(k), slice(k - length));
    if (lines.piece() + 1 < lines.pieces()) continue;
    for (int line = 0; line < count; ++line) {
      const int x = lines.site(line, 0);
      slice(k)[line] = polyakov().elem(x) * slice(k)[line] * adj(A.elem(x));
    }
  }

  const int together = 32;
  for (int first = 0; first < count; first += together) {
    const int n = std::min(together, count - first) * numbers<ColorMatrixOf<double>>;
    for (int k = 0; k < length; ++k)
      for (int t = 0; t < T; ++t)
        sums[t] += weight * Internal::dot(numbersOf(slice(k + t + 1)[first]), numbersOf(slice(k)[first]), n);
  }
}

void AxialLoops::addPlanar(LoopTable& table, int mu, int lengthr)
{
  const LinkStep step{FORWARD, mu};
  LatticeColorMatrix S = 1, A = polyakov();
  for (int r = 0; r < lengthr; ++r) {
    S = prepend(step, S);
    A = beyond(step, A);
    add(table[r], S, A);
  }
}
} // namespace Kestrel
