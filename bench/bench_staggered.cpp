// The asqtad links, an iteration of the even-odd solve for some numbers of columns, and the contractions:
//   mpirun -n 8 bench_staggered 16 16 16 32
#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "actions/ferm/invert/lane_cg.h"
#include "actions/ferm/linop/asqtad_hop_s.h"
#include "actions/ferm/linop/asqtad_links_s.h"
#include "actions/ferm/linop/asqtad_linop_s.h"
#include "bench.h"
#include "meas/staggered/baryon_s.h"
#include "meas/staggered/mesons_s.h"
#include "util/gauge/hotst.h"

using namespace Kestrel;
using Quark = LatticeStaggeredFermion;

// The links of the asqtad action, its solver iterations and the staggered contractions are timed
// in milliseconds. The steps build on each other: fat and triple links from u go into the hopping
// tables and the state of MdagM, which LaneCG then solves with.
int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);
  const auto line = [](const std::string& what, double seconds) {
    if (Layout::primaryNode()) std::printf("asqtad: %-28s %8.2f ms\n", what.c_str(), 1e3 * seconds);
  };
  {
    // Fields, handles and solver live in this block so that they are gone before Wren_finalize.
    GaugeField u(Nd), fat(Nd), triple(Nd);
    HotSt(u);
    line("fat links", bestTime(2, [&] { Fat7_Links(u, fat, 0.9); }));
    line("Naik links", bestTime(2, [&] { Triple_Links(u, triple, 0.9); }));
    // The object is dropped at once, so the time is that of building it.
    line("tables of the hopping term", bestTime(2, [&] { AsqtadHop(fat, triple); }));

    const Handle<FermBC<Quark>> bc(new PeriodicFermBC<Quark>);
    const AsqtadMdagM MdagM(Handle<AsqtadConnectState>(new AsqtadConnectState(bc, u, fat, triple)), 0.01);
    for (const int columns : {3, 4, 8, 12}) {
      std::vector<Quark> chi(columns), psi(columns, Quark(zero));
      for (Quark& source : chi) gaussian(source);
      LaneCG<Quark> cg(MdagM.evenColumns(), rb[0], LanesHold::columns, RightHandSide::chi, chi, psi);
      // A process with 16384 sites runs 1000000 / 16384 = 61 iterations; the bounds keep tiny and
      // huge lattices between 100 and 8.
      const int iterations = std::clamp(1000000 / Layout::sitesOnNode(), 8, 100);
      // The time is for all columns together, not for each.
      line("iteration of " + std::to_string(columns) + " columns",
           bestTime(3, [&] { cg.run(0, iterations); }) / (iterations + 1)); // one more residual
    }

    multi1d<LatticeStaggeredPropagator> props(8);
    for (auto& prop : props) gaussian(prop);
    const int T = Layout::lattSize()[3];
    multi1d<Complex> nucleon(T);
    line("sixteen pions", bestTime(2, [&] { staggered_pions(T, u, SYM_GAUGE_INVAR).compute(props, 3); }));
    line("nucleon", bestTime(2, [&] { baryon_local_s(props[0], nucleon, toArray({0, 0, 0, 0}), 3, 0); }));
  }
  Wren_finalize();
}
