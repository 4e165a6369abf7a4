// An inner iteration of the overlap operator beside its two applications of the kernel: bench_overlap each 8 8 8 8
#include "actions/ferm/fermbcs/periodic_fermbc.h"
#include "actions/ferm/fermstates/simple_fermstate.h"
#include "actions/ferm/linop/sign_function.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "bench.h"
#include "util/ferm/gramschm.h"
#include "util/gauge/hotst.h"

using namespace Kestrel;

// The sign function is timed with one pass and with two, and so is a projection on 16 modes, all
// in units of two kernel applications. The time of 48 such pairs is taken first, and the others
// are divided by it.
int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  createLattice(argc, argv);
  GaugeField u(Nd);
  HotSt(u);
  const Handle<FermBC<LatticeFermion>> bc(new PeriodicFermBC<LatticeFermion>);
  const Handle<FermState<LatticeFermion>> state(new SimpleFermState(bc, u));

  // Shifts so small that no pole drops out: the worst case.
  constexpr int iterations = 48;
  SignFunction eps;
  eps.M = Handle<LinearOperator<LatticeFermion>>(new UnprecWilsonLinOp(state, -1.4));
  // The twelve values of rootQ fall from 0.0012 to 0.0001, all with weight 1.
  for (int s = 12; s > 0; --s) eps.resP.push_back(1), eps.rootQ.push_back(1e-4 * s);
  eps.MaxCG = iterations - 1;

  LatticeFermion psi, chi, tmp;
  gaussian(psi);
  const double kernel = bestTime(3, [&] {
    for (int i = 0; i < iterations; ++i) (*eps.M)(tmp, psi, PLUS), (*eps.M)(chi, tmp, MINUS);
  });
  const double onePass = bestTime(3, [&] { eps(chi, psi, 0); });
  eps.SolverType = OVERLAP_INNER_CG_DOUBLE_PASS;
  eps.MaxCG = iterations;
  const double twoPasses = bestTime(3, [&] { eps(chi, psi, 0); });

  multi1d<LatticeFermion> modes(16);
  // All modes are psi scaled to a squared norm of 1/16, so together they project on psi exactly
  // once, and repeated runs on chi stay bounded.
  for (LatticeFermion& v : modes) v = psi / sqrt(modes.size() * norm2(psi));
  const double projection = bestTime(7, [&] { projectOut({chi}, modes, all); });

  // kernel / iterations is the time of one pair, so the single projection is multiplied by
  // iterations to compare.
  const multi1d<int>& box = Layout::subgridLattSize();
  if (Layout::primaryNode())
    std::printf(
        "%d processes, %d %d %d %d each: H^2 takes %.3f ms. In these units an inner iteration with 12 poles takes "
        "%.2f (two passes: %.2f), a projection on 16 modes %.2f\n",
        Layout::numNodes(), box[0], box[1], box[2], box[3], 1e3 * kernel / iterations, onePass / kernel,
        twoPasses / kernel, projection * iterations / kernel);
  Wren_finalize();
}
