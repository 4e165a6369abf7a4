/*
 * Multiplies the links along the lines of the lattice and averages the traces of the closed
 * products. A node adds up its share, a global sum joins the shares, and mean() divides by volume
 * and colours.
 */
#include "meas/glue/polylp.h"

#include "util/gauge/lattice_lines.h"

namespace Kestrel {
namespace {
// This node's share of the sum over all sites of the trace of the loop from there.
RComplex<double> localTrace(const LatticeColorMatrix& u, int mu)
{
  const LatticeLines& lines = LatticeLines::along(mu);
  const auto [before, here, after] = lines.products(u);
  RComplex<double> sum(0.0, 0.0);
  for (int line = 0; line < lines.count(); ++line)
    sum = sum + traceMultiply(before[line] * here[line], after[line]).elem().elem();
  // The trace of a closed loop does not depend on the site where it starts, so one trace stands
  // for length() sites of its line. This is why mean() divides by the whole volume.
  return double(lines.length()) * sum;
}

Complex mean(const RComplex<double>& sum)
{
  const double norm = 1.0 / (double(Layout::vol()) * Nc);
  return Complex(scalar(scalar(norm * sum)));
}
} // namespace

void polylp(const multi1d<LatticeColorMatrix>& u, Complex& poly_loop, int mu)
{
  RComplex<double> sum = localTrace(u[mu], mu);
  Wren::Internal::globalSumArray(&sum.real(), 2);
  poly_loop = mean(sum);
}

void polylp(const multi1d<LatticeColorMatrix>& u, multi1d<Complex>& poly_loop)
{
  RComplex<double> sums[Nd];
  for (int mu = 0; mu < Nd; ++mu) sums[mu] = localTrace(u[mu], mu);
  // One global sum for all directions: the array is read as 2 * Nd adjacent doubles.
  Wren::Internal::globalSumArray(&sums[0].real(), 2 * Nd);
  poly_loop.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) poly_loop[mu] = mean(sums[mu]);
}
} // namespace Kestrel
