// Smearing of quarks and links, as time and as a share of the memory's speed. Bytes count one pass over each field.
//   mpirun -n 8 bench_smearing 16 16 16 32
#include "bench.h"

#include "io/xml_group_reader.h"
#include "meas/smear/ape_smear.h"
#include "meas/smear/displace.h"
#include "meas/smear/gaus_smear.h"
#include "meas/smear/hyp_smear.h"
#include "meas/smear/stout_smear.h"
#include "meas/sources/quark_source_construction.h"
#include "meas/sources/source_const_aggregate.h"
#include "util/gauge/sun_proj.h"
#include "util/gauge/weak_field.h"

using namespace Kestrel;

// Smearing steps on quarks and links are timed and printed with their share of the triad speed.
// main creates the lattice, and printTable measures the triad before its line lambda uses it for
// each row. Several rows smear their field in place, so later runs go on from earlier results.
static void printTable()
{
  const double triad = triadSpeed();
  if (Layout::primaryNode())
    std::printf("triad %.0f GB/s\n%-42s %9s %10s %9s\n", triad, "", "ms", "bytes/site", "of triad");
  const auto line = [triad](const char* name, int repeats, int bytes, const auto& work) {
    // The byte count is for one step, so a call that makes 30 steps is divided by 30.
    const double seconds = bestTime(3, work) / repeats;
    if (!Layout::primaryNode()) return;
    std::printf("%-42s %9.3f", name, 1e3 * seconds);
    if (bytes > 0) std::printf(" %10d %7.0f %%", bytes, 1e-7 * bytes * Layout::vol() / seconds / triad);
    std::printf("\n");
  };

  GaugeField u(Nd), fat(Nd);
  weakField(u);
  LatticePropagator prop, result;
  LatticeFermion psi;
  random(prop);
  random(psi);
  // Nine complex numbers of 16 bytes make a link and twelve a fermion. The propagator row below
  // thus counts 2 * 2304 + 3 * 144 = 5040 bytes a site.
  constexpr int link = 144, fermion = 192, propagator = 12 * fermion;

  line("Gaussian step of 30, propagator", 30, 2 * propagator + 3 * link, [&] { gausSmear(u, prop, 3.0, 30, 3); });
  line("Gaussian step of 30, fermion", 30, 2 * fermion + 3 * link, [&] { gausSmear(u, psi, 3.0, 30, 3); });
  line("shell source of 30 steps, whole", 1, 0, [&] {
    // gausSmear works in place, so each run has to start again from the point source. Only the
    // primary process sets its first site, which gives one point on the whole lattice.
    result = zero;
    if (Layout::primaryNode()) result.elem(0) = Propagator(1.0).elem();
    gausSmear(u, result, 3.0, 30, 3);
  });
  line("nabla of a propagator", 1, 2 * propagator + link, [&] { result = rightNabla(prop, u, 1, 1); });

  const LatticeColorMatrix w = adj(u[0] + u[1]);
  LatticeColorMatrix v = u[0];
  line("projection sweep of 10", 10, 3 * link, [&] { sun_proj(w, v, -1.0, 10); });
  multi1d<bool> dirs(Nd);
  dirs = true;
  fat = u;
  // The call makes two steps, hence the repeats of 2.
  line("stout step, four directions", 2, 8 * link, [&] { stoutSmearLinks(fat, 2, 0.1, dirs); });
  line("APE step, three directions", 1, 0, [&] { apeSmearLinks(fat, 1, 2.5, 1e-5, 100, 3); });
  line("HYP step", 1, 0, [&] { Hyp_Smear(u, fat, 0.75, 0.6, 0.3, 1e-5, 100); });

  // The factory can only create the source once its name is registered.
  QuarkSourceConstructionEnv::registerAll();
  const std::unique_ptr<QuarkSourceConstruction<LatticePropagator>> wave(
      createFromGroup<QuarkSourceConstructionFactory<LatticePropagator>>(
          {"<S><version>1</version><t_dir>3</t_dir><mom>3 2 1 1</mom></S>", "MOMENTUM_VOLUME_SOURCE", "/S"}));
  line("momentum source 3 2 1", 1, propagator, [&] { result = (*wave)(u); });
}

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);
  printTable();
  Wren_finalize();
}
