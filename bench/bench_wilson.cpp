// The Wilson hopping term beside the memory's speed: mpirun -n 8 bench_wilson 8 8 8 8, the extents of one process.
#include "actions/ferm/linop/wilson_hop.h"
#include "bench.h"

using namespace Kestrel;

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  const int processes = Layout::numNodes();
  multi1d<int> extents(Nd);
  for (int mu = 0; mu < Nd; ++mu) extents[mu] = argc > 4 ? std::atoi(argv[1 + mu]) : 8;
  extents[3] *= processes;
  Layout::setLattSize(extents);
  Layout::create();

  multi1d<LatticeColorMatrix> u(Nd);
  for (auto& link : u) gaussian(link);
  LatticeFermion psi, chi;
  gaussian(psi);
  const WilsonHop D(u);
  const int repeats = std::max(5, 500000 / Layout::sitesOnNode());
  const double seconds = bestTime(repeats, [&] {
    D.apply(chi, psi, PLUS, 0);
    D.apply(chi, psi, PLUS, 1);
  });
  const multi1d<int>& box = Layout::subgridLattSize();
  const double speed = 1320e-9 * Layout::vol() / seconds, triad = triadSpeed();
  if (Layout::primaryNode())
    std::printf("%d processes, %d %d %d %d each: hopping term %.1f GFlop/s, triad %.1f GB/s\n", processes, box[0],
                box[1], box[2], box[3], speed, triad);
  Wren_finalize();
}
