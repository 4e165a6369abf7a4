// The Wilson hopping term beside the memory's speed: mpirun -n 8 bench_wilson each 8 8 8 8
#include "actions/ferm/linop/wilson_hop.h"
#include "bench.h"

using namespace Kestrel;

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);

  multi1d<LatticeColorMatrix> u(Nd);
  for (auto& link : u) gaussian(link);
  LatticeFermion psi, chi;
  gaussian(psi);
  const WilsonHop D(u);
  // Small local lattices get more repeats, to keep one timing long enough: 8 8 8 8 sites on a node
  // give 500000 / 4096 = 122, and 100000 sites or more give 5.
  const int repeats = std::max(5, 500000 / Layout::sitesOnNode());
  const double seconds = bestTime(7, [&] {
    for (int i = 0; i < repeats; ++i)
      for (int cb = 0; cb < 2; ++cb) D.apply(chi, psi, PLUS, cb);
  });
  // The two checkerboards together cover the lattice once, at 1320 operations a site. The volume
  // is that of all processes, so the speed is their total.
  const double speed = 1320e-9 * Layout::vol() * repeats / seconds, triad = triadSpeed();
  const multi1d<int>& box = Layout::subgridLattSize();
  if (Layout::primaryNode())
    std::printf("%d processes, %d %d %d %d each: hopping term %.1f GFlop/s, triad %.1f GB/s\n", Layout::numNodes(),
                box[0], box[1], box[2], box[3], speed, triad);
  Wren_finalize();
}
