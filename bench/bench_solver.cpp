// The conjugate gradient for the even-odd Wilson matrix: the time of an iteration and column, together and alone.
//   mpirun -n 8 bench_solver 16 16 16 32        one lattice on all processes
//   mpirun -n 8 bench_solver each 16 16 16 16   as much on every process
#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/ferm/invert/lane_cg.h"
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
  std::vector<LatticeFermion> chi(columnsTogether), psi(columnsTogether);
  for (int c = 0; c < columnsTogether; ++c) gaussian(chi[c]), psi[c] = zero;

  // A run is about as much work as one iteration more: that forms the residual.
  const int iterations = std::clamp(1000000 / Layout::sitesOnNode(), 5, 100);
  LaneCG<LatticeFermion> cg(M, M.subset(), LanesHold::columns, RightHandSide::chi, chi, psi);
  const double together = bestTime(5, [&] { cg.run(0, iterations); }) / (iterations + 1) / columnsTogether;
  const double alone = bestTime(5, [&] { InvCG2_timings(M, chi[0], psi[0], iterations); }) / (iterations + 1);

  const double flops = 1e-9 * (2. * M.nFlops() * Layout::numNodes() + 240. * Layout::vol() / 2);
  const multi1d<int>& L = Layout::lattSize();
  if (Layout::primaryNode())
    std::printf("%d processes, lattice %d %d %d %d: %.3f ms an iteration and column, %.1f GFlop/s; alone %.3f ms\n",
                Layout::numNodes(), L[0], L[1], L[2], L[3], 1e3 * together, flops / together, 1e3 * alone);
  Wren_finalize();
}
