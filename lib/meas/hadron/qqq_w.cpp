/*
 * Builds baryon blocks in two stages. The first two quarks are joined at each site to diquarks
 * that carry one open colour, and SliceProducts contracts this colour with the third quark while
 * summing over slices and momenta. compute_qqq() then reorders the sums by time from the source,
 * and write_qqq() flattens them for the file.
 */
#include "meas/hadron/qqq_w.h"

#include "meas/hadron/hadron_correlators.h"
#include "meas/hadron/slice_products.h"

namespace Kestrel {
void compute_qqq(multi2d<ThreeQuarks>& qqq, const LatticePropagator& q1, const LatticePropagator& q2,
                 const LatticePropagator& q3, const SftMom& phases, int t0, int bc_spec)
{
  WrenIO::cout << "Starting the qqq code" << std::endl;

  // The 144 diquarks, each a colour vector, take 0.03 Mflop a site; the third quark 0.17 for each value that
  // one component of the momenta takes.
  constexpr int N = Ns * Nc, pairs = N * N, thirds = Ns * N;
  using Products = SliceProducts<pairs, Nc, thirds>;
  const auto diquarks = [&](Products::Left& D, const LaneSites& lanes) {
    LanePropagator S1, S2;
    load(S1, q1, lanes);
    load(S2, q2, lanes);
    const LanePropagator G = gammaMatrices[5] * S1;
    for (int n2 = 0; n2 < N; ++n2)
      for (int n1 = 0; n1 < N; ++n1) {
        LaneComplex d[Nc] = {};
        for (int j = 0; j < Ns; ++j) {
          const auto first = [&](int a) { return G.elem(j, n1 / Nc).elem(a % Nc, n1 % Nc); };
          const auto second = [&](int b) { return S2.elem(j, n2 / Nc).elem(b % Nc, n2 % Nc); };
          // Indices taken modulo Nc give the epsilon tensor: for c = 2 this adds first(0) *
          // second(1) - first(1) * second(0).
          for (int c = 0; c < Nc; ++c) d[c] = d[c] + first(c + 1) * second(c + 2) - first(c + 2) * second(c + 1);
        }
        std::copy_n(d, Nc, D[n2 * N + n1]);
      }
  };
  const auto third = [&](int x, int c, int n) { return q3.elem(x).elem(n / N, n % N / Nc).elem(c, n % Nc); };
  const Products sums(phases, diquarks, third);

  const int Lt = phases.numSlices();
  for (int m = 0; m < phases.numMomenta(); ++m)
    for (int t = 0; t < Lt; ++t) {
      // Slices before t0 are reached only by wrapping around the lattice's end in time, so they
      // take the sign of an antiperiodic boundary.
      const double sign = bc_spec < 0 && t < t0 ? -1 : 1;
      multi1d<Complex>& entries = qqq[m][(t - t0 + Lt) % Lt].entries;
      // The first pair of quarks runs fastest: k = 300 is pair 12 and third 2, as 300 = 2 * 144 +
      // 12.
      for (int k = 0; k < pairs * thirds; ++k) entries[k] = sign * sums(m, t, k % pairs, k / pairs);
    }
  WrenIO::cout << "Finished the qqq code" << std::endl;
}

void write_qqq(WrenFileWriter& file, const multi2d<ThreeQuarks>& qqq, const SftMom& phases, const std::string& type,
               const std::string& sink)
{
  const int count = ThreeQuarks().count;
  multi1d<Complex> data(phases.numSlices() * count);
  for (int m = 0; m < phases.numMomenta(); ++m) {
    // Time is the slowest index of the record, and the buffer is overwritten for each momentum.
    for (int t = 0; t < phases.numSlices(); ++t) std::copy_n(qqq[m][t].entries.begin(), count, &data[t * count]);

    XMLBufferWriter record_xml;
    describeBlock(record_xml, "qqq_desc", phases.momentum(m), type, sink);
    write(file, record_xml, data);
  }
}
} // namespace Kestrel
