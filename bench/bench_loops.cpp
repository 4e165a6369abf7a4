// Gauge fixing and Wilson loops: bench_loops [each] x y z t
#include "bench.h"

#include "meas/gfix/grelax.h"
#include "meas/glue/axial_loops.h"
#include "meas/glue/fuzwilp.h"
#include "meas/glue/wilslp.h"
#include "util/gauge/hotst.h"

using namespace Kestrel;

namespace {
// Gauge fixing sweeps and Wilson loops are timed on a field filled by HotSt. measure runs the
// triad first, because report prints a time also as a share of that speed where a byte count is
// given.
void measure()
{
  GaugeField u(Nd);
  HotSt(u);
  const double triad = triadSpeed();
  const auto report = [&](const char* what, double bytes, double seconds) {
    if (!Layout::primaryNode()) return;
    std::printf("%-44s %9.2f ms", what, 1e3 * seconds);
    // Bytes times sites over seconds is B/s; 1e-9 makes it GB/s and 100 a percentage, hence 1e-7.
    if (bytes > 0)
      std::printf(" %5.0f B a site %4.0f %% of the triad", bytes, 1e-7 * bytes * Layout::vol() / seconds / triad);
    std::printf("\n");
  };

  const LatticeColorMatrix g = 1;
  for (const int j_decay : {3, 4}) {
    GaugeRelaxation relaxation(g, u, j_decay, true, 1.7);
    // Three directions count 144 * (2 * 3 + 3) = 1296 bytes a site, four count 1584. Each run
    // sweeps on from the state the last one left.
    report(j_decay == 3 ? "over-relaxed sweep, Coulomb gauge" : "over-relaxed sweep, Landau gauge",
           144 * (2 * (j_decay == 3 ? 3 : 4) + 3), bestTime(20, [&] { relaxation.sweep(); }));
  }

  AxialLoops loops(u, 3);
  std::vector<double> sums(Layout::lattSize()[3] / 2);
  report("loops of one path, all lengths in time", 144 * 4, bestTime(10, [&] { loops.add(sums, u[0], u[1]); }));

  XMLBufferWriter xml;
  push(xml, "loops");
  report("wilslp, all kinds", 0, bestTime(3, [&] { wilslp(u, 3, 3, 7, xml, "wilslp"); }));
  report("fuzwilp without smearing", 0, bestTime(3, [&] { fuzwilp(u, 3, 1000, 0, 2.5, 1e-5, 100, xml); }));
}
} // namespace

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);
  measure();
  Wren_finalize();
}
