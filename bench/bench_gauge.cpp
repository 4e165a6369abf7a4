// Time a site of the functions that gauge fields pass through: bench_gauge [x y z t], the lattice of one node.
#include "meas/glue/mesplq.h"
#include "meas/glue/polylp.h"
#include "util/ft/sftmom.h"
#include "util/gauge/eesu3.h"
#include "util/gauge/expm12.h"
#include "util/gauge/mesfield.h"
#include "util/gauge/reunit.h"
#include "util/gauge/stout_utils.h"
#include "util/gauge/sun_proj.h"
#include "util/gauge/taproj.h"

#include <cstdio>
#include <cstdlib>
#include <optional>

using namespace Kestrel;

namespace {
// The best of several runs, for one site of one node.
template <class F> void report(const char* what, double bytes, F f)
{
  double best = 1e9;
  for (int run = 0; run < 7; ++run) {
    StopWatch watch;
    watch.start();
    f();
    watch.stop();
    best = std::min(best, watch.getTimeInSeconds());
  }
  // bytes counts one site as well, so 288 bytes in 10 ns print as 28.8 GB/s. A count of 0 prints
  // 0.0.
  const double seconds = best / Layout::sitesOnNode();
  if (Layout::primaryNode()) std::printf("%-28s %8.1f ns %8.1f GB/s\n", what, seconds * 1e9, bytes / seconds * 1e-9);
}

void measure()
{
  multi1d<LatticeColorMatrix> u(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    // The order matters: each call changes u[mu] in place and goes on from what the one before it
    // left.
    gaussian(u[mu]);
    taproj(u[mu]);
    expm12(u[mu]);
    reunit(u[mu]);
  }
  multi2d<Real> plane;
  Real link;
  multi1d<Complex> loops;
  const LatticeColorMatrix a = 0.1 * (u[0] - adj(u[0])), w = adj(u[1]) + u[2];
  LatticeColorMatrix v;

  report("plaquettes", 576, [&] { MesPlq(u, plane, link); });
  report("plaquettes by formulas", 6 * 1152, [&] {
    // The pairs with nu < mu number 1 + 2 + 3 = 6, the factor in the byte count. The loop assigns
    // into plane without sizing it, so MesPlq has to run first.
    for (int mu = 1; mu < Nd; ++mu)
      for (int nu = 0; nu < mu; ++nu)
        plane[mu][nu] =
            sum(real(trace(u[mu] * shift(u[nu], FORWARD, mu) * adj(shift(u[mu], FORWARD, nu)) * adj(u[nu]))));
  });
  report("Polyakov loops", 576, [&] { polylp(u, loops); });
  multi1d<LatticeColorMatrix> f;
  report("field strength", 1440, [&] { mesField(f, u); });
  multi1d<bool> mask(Nd);
  multi2d<Real> rho(Nd, Nd);
  mask = true;
  rho = Real(0.1);
  report("stout step of four links", 1152, [&] { Stouting::smear_links(u, f, mask, rho); });
  report("copy of a link field", 288, [&] { v = u[0]; });
  report("reunit", 288, [&] { reunit(v); });
  report("taproj", 288, [&] { taproj(v); });
  v = a;
  // eesu3 works in place, so v is set again in every run; the time includes that copy.
  report("eesu3", 288, [&] { v = a, eesu3(v); });
  report("one sweep of sun_proj", 432, [&] { sun_proj(w, v, Real(0.0), 1); });

  multi1d<LatticeComplex> correlators(16);
  for (int n = 0; n < correlators.size(); ++n) gaussian(correlators[n]);
  for (const int p2 : {0, 3}) {
    // Each run of the first report replaces the phases, and the last ones stay for the second
    // report, which would otherwise dereference an empty optional.
    std::optional<SftMom> phases;
    report("SftMom", 0, [&] { phases.emplace(p2, true, tDir()); });
    // Squares up to 3 allow the components -1, 0 and 1, hence 3 * 3 * 3 = 27 momenta.
    report(p2 ? "16 fields to 27 momenta" : "16 fields to momentum 0", 256, [&] { phases->sft(correlators); });
  }
}
} // namespace

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  multi1d<int> L(Nd);
  for (int mu = 0; mu < Nd; ++mu) L[mu] = argc > mu + 1 ? std::atoi(argv[mu + 1]) : 16;
  // The arguments describe one node: 16 16 16 16 on 8 processes becomes 16 16 16 128.
  L[3] *= Layout::numNodes();
  Layout::setLattSize(L);
  Layout::create();
  measure();
  Wren_finalize();
}
