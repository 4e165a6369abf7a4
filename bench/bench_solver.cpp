// A conjugate gradient for the even-odd Wilson matrix and its share of the memory's speed:
//   mpirun -n 8 bench_solver 16 16 16 32        one lattice on all processes
//   mpirun -n 8 bench_solver each 16 16 16 16   as much on every process
#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/ferm/invert/invcg2.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "bench.h"

using namespace Kestrel;

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);

  GaugeField u(Nd);
  u = 1.0;
  const Handle<FermBC<LatticeFermion>> bc(new PeriodicFermBC<LatticeFermion>);
  const EvenOddPrecWilsonLinOp M(Handle<FermState<LatticeFermion>>(new SimpleFermState<LatticeFermion>(bc, u)), 0.1);
  LatticeFermion chi, psi = zero;
  gaussian(chi);

  // What a site and iteration move: four hopping terms (links, a neighbour, the result, the indices), two of which also
  // read a field to add to; the norm of M p; and the updates of r, psi and p.
  const double bytes = 4 * (8 * 144 + 192 + 192 + 36) + 2 * 192 + 192 + 8 * 192;
  const int iterations = std::max(10, 1000000 / Layout::sitesOnNode());
  const double seconds =
      bestTime(5, [&] { InvCG2_timings(M, chi, psi, iterations); }) / (iterations + 1); // one more residual
  const double moved = bytes * 1e-9 * Layout::vol() / 2 / seconds, triad = triadSpeed();
  const double flops = 1e-9 * (2. * M.nFlops() * Layout::numNodes() + 240. * Layout::vol() / 2) / seconds;
  const multi1d<int>& L = Layout::lattSize();
  if (Layout::primaryNode())
    std::printf(
        "%d processes, lattice %d %d %d %d: %.3f ms an iteration, %.1f GFlop/s, %.1f GB/s = %.0f%% of the triad's "
        "%.1f GB/s\n",
        Layout::numNodes(), L[0], L[1], L[2], L[3], 1e3 * seconds, flops, moved, 100 * moved / triad, triad);
  Wren_finalize();
}
