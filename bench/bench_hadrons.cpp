// Contractions of two random propagators: time a site, and the gain over one formula after the other.
#include "meas/hadron/barhqlq_w.h"
#include "meas/hadron/barspinmat_w.h"
#include "meas/hadron/baryon_2pt_w.h"
#include "meas/hadron/curcor2_w.h"
#include "meas/hadron/mesons2_w.h"

#include <cstdio>
#include <cstdlib>
#include <limits>

using namespace Kestrel;

namespace {
// Hadron contractions of two random propagators are timed, and the best of five runs is printed in
// microseconds for a site of one process. main builds propagators, links and momentum phases once
// and passes each contraction to measure as a lambda. The mesons by separate formulas come first,
// as the figure to hold mesons2 against.
template <class F> void measure(const char* name, F f)
{
  double best = std::numeric_limits<double>::max();
  for (int turn = 0; turn < 5; ++turn) {
    StopWatch watch;
    watch.start();
    f();
    watch.stop();
    best = std::min(best, watch.getTimeInSeconds());
  }
  if (Layout::primaryNode())
    std::printf("%-44s %8.3f us a site and process\n", name, 1e6 * best / Layout::sitesOnNode());
}
} // namespace

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  // One number sets the whole lattice: 12 gives 12 12 12 24.
  const int L = argc > 1 ? std::atoi(argv[1]) : 12;
  Layout::setLattSize(toArray({L, L, L, 2 * L}));
  Layout::create();

  LatticePropagator S1, S2;
  gaussian(S1);
  gaussian(S2);
  multi1d<LatticeColorMatrix> u(Nd);
  for (LatticeColorMatrix& link : u) gaussian(link);
  const SftMom phases(3, false, 3), atRest(0, false, 3);
  // The functions write inside an open element of a buffer that is made afresh for each run, so
  // building the XML counts in the time.
  const auto write = [](auto f) {
    XMLBufferWriter xml;
    push(xml, "out");
    f(xml);
    pop(xml);
  };

  measure("16 mesons by their formulas, no momenta", [&] {
    // The product with S2 is the same for all n, so it is formed once outside the loop.
    const LatticePropagator antiquark = Gamma(15) * S2 * Gamma(15);
    for (int n = 0; n < 16; ++n) {
      const LatticeComplex corr = trace(adj(antiquark) * Gamma(n) * S1 * Gamma(n));
      sumMulti(corr, phases.sliceSet());
    }
  });
  measure("mesons2, momentum 0", [&] { write([&](XMLWriter& xml) { mesons2(S1, S2, atRest, 0, xml, "mesons"); }); });
  measure("mesons2, 27 momenta", [&] { write([&](XMLWriter& xml) { mesons2(S1, S2, phases, 0, xml, "mesons"); }); });
  measure("curcor2, 9 + 2 currents",
          [&] { write([&](XMLWriter& xml) { curcor2(u, S1, S2, phases, 0, 3, xml, "c"); }); });

  // Assigning to a field forces the evaluation; an expression alone could leave the work undone.
  measure("one diquark", [&] { const LatticePropagator D = quarkContract13(S1, S2); });
  multi1d<Correlator> corr;
  measure("barhqlq, 16 baryons, 27 momenta", [&] { barhqlq(S1, S2, phases, corr); });
  measure("the same of one quark kind", [&] { barhqlq(S1, S1, phases, corr); });
  multi1d<LatticeComplex> fields(16);
  for (LatticeComplex& f : fields) f = trace(S1);
  measure("16 fields to 27 momenta", [&] { phases.sft(fields); });
  Wren_finalize();
}
