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

AxialLoops::AxialLoops(GaugeField links, int axis)
    : u(std::move(links)), axis(axis), lines(LatticeLines::along(axis)), own(Layout::sitesOnNode()), ahead(own)
{
  axGauge(u, axis);
}

LatticeColorMatrix AxialLoops::link(LinkStep step) const
{
  return step.isign == FORWARD ? u[step.mu] : LatticeColorMatrix(adj(neighbor(u[step.mu], BACKWARD, step.mu)));
}

LatticeColorMatrix AxialLoops::prepend(LinkStep step, const LatticeColorMatrix& path) const
{
  if (step.isign == FORWARD) return u[step.mu] * neighbor(path, FORWARD, step.mu);
  return shift(adj(u[step.mu]) * path, BACKWARD, step.mu);
}

// A loop is Re tr S(x + (t + 1) axis) S(x)^dag, with P^dag S(x) A for S(x) where it passes the edge. So all lengths are
// the autocorrelation of S along the lines. Pieces travel whole: every message makes a row of nodes wait for its
// slowest.
void AxialLoops::add(std::span<double> sums, const LatticeColorMatrix& S, const LatticeColorMatrix& A, double weight)
{
  const int T = static_cast<int>(sums.size()), count = lines.count(), length = lines.length();
  for (int k = 0; k < length; ++k)
    for (int line = 0; line < count; ++line) own[k * count + line] = S.elem(lines.site(line, k));
  correlate(sums, own, 0, weight);

  for (int n = 1; (n - 1) * length < T; ++n) {
    const int reached = std::min(length, T - (n - 1) * length); // slices of that piece, and from as many of this one
    lines.takeFromNext(ahead.data(), n == 1 ? own.data() : ahead.data(), reached);
    if (lines.piece() + n == lines.pieces())
      for (int line = 0; line < count; ++line) {
        const auto &P = polyakov().elem(lines.site(line, 0)), &P_end = A.elem(lines.site(line, 0));
        for (int k = length - reached; k < length; ++k) own[k * count + line] = adj(P) * own[k * count + line] * P_end;
      }
    correlate(sums, ahead, n * length, weight);
  }
}

// The loops from this node's piece to one that starts so many links later: 36 flops a site and length, from the cache.
void AxialLoops::correlate(std::span<double> sums, const Slices& later, int distance, double weight) const
{
  const int T = static_cast<int>(sums.size()), count = lines.count(), length = lines.length(), together = 32;
  for (int first = 0; first < count; first += together) {
    const int n = std::min(together, count - first) * numbers<ColorMatrixOf<double>>;
    for (int k = 0; k < length; ++k)
      for (int j = 0; j < length; ++j)
        if (const int t = distance + j - k - 1; t >= 0 && t < T)
          sums[t] += weight * Internal::dot(numbersOf(later[j * count + first]), numbersOf(own[k * count + first]), n);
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
