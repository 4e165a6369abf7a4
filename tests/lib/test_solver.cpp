// Conjugate gradients, the solvers that an input names, and their parameters.
#include "test_wilson.h"

#include "actions/ferm/invert/invcg1.h"
#include "actions/ferm/invert/syssolver_aggregate.h"
#include "actions/ferm/invert/syssolver_cg.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/linop/wilson_linop.h"

namespace {
using Matrix = LinearOperator<LatticeFermion>;
using Matrix5 = LinearOperatorArray<LatticeFermion>;

// The tests run conjugate gradients on Wilson, five-dimensional and staggered matrices over random
// links, and check the answer by applying the matrix again. InvCG1 and InvCG2 are called directly;
// the solver objects are built in place or created by name from XML. distance gives the norm of A
// psi - chi on the subset of A, so sites that the solver leaves alone do not count. Scaled5 and
// Staggered are small matrices defined here to reach the array and staggered solvers. The fixture
// registers the solvers once, then sets the lattice and seed before each test.
double distance(const Matrix& A, const LatticeFermion& psi, const LatticeFermion& chi)
{
  LatticeFermion Apsi;
  A(Apsi, psi, PLUS);
  return std::sqrt(toDouble(norm2(Apsi - chi, A.subset())));
}

// Slice i times i + 1, then the Wilson matrix: 1 + diagonal on every slice.
class Scaled5 : public UnprecLinearOperatorArray<LatticeFermion>
{
public:
  explicit Scaled5(const State& state) : M(state, 0.5) {}
  int size() const override { return 3; }
  void operator()(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi, PlusMinus isign) const override
  {
    // The factors 1, 2 and 3 make the slices differ, so mixing them up would show. Being real,
    // they are the same for both signs, and MINUS stays the adjoint.
    for (int i = 0; i < size(); ++i) {
      M(chi[i], psi[i], isign);
      chi[i] *= i + 1;
    }
  }
  const FermBC<LatticeFermion>& getFermBC() const override { return M.getFermBC(); }
  const UnprecWilsonLinOp M;
};

class Solver : public testing::Test
{
protected:
  static void SetUpTestSuite()
  {
    for (const auto registerAll : {LinOpSysSolverEnv::registerAll, MdagMSysSolverEnv::registerAll,
                                   LinOpSysSolverArrayEnv::registerAll, MdagMSysSolverArrayEnv::registerAll}) {
      // Registering twice is deliberate: the second call must succeed as well, since several
      // callers may register the same solvers.
      EXPECT_TRUE(registerAll());
      EXPECT_TRUE(registerAll());
    }
  }
  void SetUp() override
  {
    setLattice(4, 4, 4, 8);
    RNG::setrn(11);
  }
};

TEST_F(Solver, SolvesTheNormalEquationsOnTheOddSites)
{
  const Handle<Matrix> M(new EvenOddPrecWilsonLinOp(stateOf(randomGauge(), -1), 0.1));
  // InvCG2 takes M and applies it and its adjoint itself, while InvCG1 needs the hermitian product
  // ready made. Both solve M^dag M psi = chi and should take nearly the same path.
  const MdagMLinOp<LatticeFermion> MdagM(M);
  const LatticeFermion chi = randomFermion(), start = randomFermion();
  // The accuracy asked for is relative to the norm of chi on the odd sites, while distance and
  // resid are absolute, so their bounds carry this factor.
  const double scale = std::sqrt(toDouble(norm2(chi, rb[1])));

  LatticeFermion psi2 = start, psi1 = start;
  const SystemSolverResults_t cg2 = InvCG2(*M, chi, psi2, 1e-10, 500), cg1 = InvCG1(MdagM, chi, psi1, 1e-10, 500);
  EXPECT_GT(cg2.n_count, 5);
  EXPECT_NEAR(cg1.n_count, cg2.n_count, 1);
  EXPECT_LT(maxDifference(psi1, psi2, rb[1]), 1e-8);
  EXPECT_LT(distance(MdagM, psi2, chi), 2e-10 * scale);
  EXPECT_NEAR(toDouble(cg2.resid), distance(MdagM, psi2, chi), 1e-13 * scale);
  // The matrix acts on the odd sites only, so the even sites of the starting guess must come back
  // bit for bit.
  EXPECT_TRUE(sameBits(psi2, start, rb[0]));

  // Solved already.
  const SystemSolverResults_t again = InvCG2(*M, chi, psi2, 1e-9, 500);
  // psi2 was solved to 1e-10 and only 1e-9 is asked now, so the starting residual passes before
  // any iteration. It still has to be reported.
  EXPECT_EQ(again.n_count, 0);
  EXPECT_GT(toDouble(again.resid), 0);

  LatticeFermion nothing = zero;
  // A zero right-hand side makes the relative target zero too; the solver must return without
  // iterating, even with one field as both arguments.
  EXPECT_EQ(InvCG2(*M, nothing, nothing, 1e-10, 500).n_count, 0);
}

TEST_F(Solver, WithoutConvergenceItReturnsWhatItHas)
{
  const EvenOddPrecWilsonLinOp M(stateOf(randomGauge()), 0.1);
  const LatticeFermion chi = randomFermion();
  LatticeFermion psi = zero, short1 = zero;
  const SystemSolverResults_t result = InvCG2(M, chi, psi, 1e-10, 4);
  // Reaching the limit is no error in InvCG2: it returns the count, the unfinished psi and its
  // residual. InvCG1 ends the program instead, as the last fatal case shows.
  EXPECT_EQ(result.n_count, 4);
  LatticeFermion Mpsi, r;
  M(Mpsi, psi, PLUS);
  M(r, Mpsi, MINUS);
  // resid must be the norm of chi - M^dag M psi, not divided by the norm of chi.
  EXPECT_NEAR(toDouble(result.resid), std::sqrt(toDouble(norm2(chi - r, rb[1]))), 1e-9);
  EXPECT_EQ(InvCG2(M, chi, short1, 1e-10, 0).n_count, 0);
}

TEST_F(Solver, FiveDimensionalFieldsAreSolvedAsOneVector)
{
  const Handle<Matrix5> M(new Scaled5(stateOf(randomGauge())));
  multi1d<LatticeFermion> chi(3), psi(3), Mpsi(3);
  for (auto& f : chi) f = randomFermion();
  psi = zero;
  const Handle<LinOpSystemSolverArray<LatticeFermion>> solver(new LinOpSysSolverCGArray<LatticeFermion>(M, [] {
    SysSolverCGParams param;
    param.RsdCG = 1e-11;
    param.MaxCG = 1000;
    return param;
  }()));
  EXPECT_EQ(solver->size(), 3);
  EXPECT_GT((*solver)(psi, chi).n_count, 0);
  (*M)(Mpsi, psi, PLUS);
  for (int i = 0; i < 3; ++i) EXPECT_LT(maxDifference(Mpsi[i], chi[i]), 1e-8);
}

// m + (U shifted forward - backward) / 2 by checkerboards: the simplest staggered matrix.
class Staggered : public EvenOddLinearOperator<LatticeStaggeredFermion>
{
  using T = LatticeStaggeredFermion;
  // Writes only the sites of checkerboard cb and reads their neighbours, which are on the other
  // one. The difference of shifts is antihermitian, so the adjoint is a change of sign; this needs
  // PLUS and MINUS to convert to 1 and -1.
  void hop(T& chi, const T& psi, PlusMinus isign, int cb) const
  {
    T sum = zero;
    for (int mu = 0; mu < Nd; ++mu) sum += u[mu] * shift(psi, FORWARD, mu) - shift(adj(u[mu]) * psi, BACKWARD, mu);
    chi[rb[cb]] = (0.5 * double(isign)) * sum;
  }

public:
  explicit Staggered(const GaugeField& u) : u(u) {}
  const FermBC<T>& getFermBC() const override { return bc; }
  // The diagonal is a real number, so it is its own adjoint and the sign is not needed.
  void evenEvenLinOp(T& chi, const T& psi, PlusMinus) const override { chi[rb[0]] = 0.4 * psi; }
  void oddOddLinOp(T& chi, const T& psi, PlusMinus) const override { chi[rb[1]] = 0.4 * psi; }
  void evenOddLinOp(T& chi, const T& psi, PlusMinus isign) const override { hop(chi, psi, isign, 0); }
  void oddEvenLinOp(T& chi, const T& psi, PlusMinus isign) const override { hop(chi, psi, isign, 1); }

private:
  // A copy, not a reference, because the test passes the temporary that randomGauge returns.
  const GaugeField u;
  const PeriodicFermBC<T> bc;
};

TEST_F(Solver, StaggeredFermions)
{
  const Handle<LinearOperator<LatticeStaggeredFermion>> M(new Staggered(randomGauge()));
  LatticeStaggeredFermion chi, psi = zero, Mpsi;
  gaussian(chi);
  XMLReader xml = document("<a><RsdCG>1e-11</RsdCG><MaxCG>500</MaxCG></a>");
  const Handle<LinOpSystemSolver<LatticeStaggeredFermion>> solver(
      LinOpSystemSolverFactory<LatticeStaggeredFermion>::Instance().createObject("CG_INVERTER", xml, "/a", M));
  (*solver)(psi, chi);
  (*M)(Mpsi, psi, PLUS);
  EXPECT_LT(maxDifference(Mpsi, chi), 1e-8);
}

TEST_F(Solver, ByNameFromAnInput)
{
  const Handle<Matrix> M(new EvenOddPrecWilsonLinOp(stateOf(randomGauge(), -1), 0.1));
  const LatticeFermion chi = randomFermion();
  XMLReader xml = document("<a><InvertParam><invType>CG_INVERTER</invType><RsdCG>1e-10</RsdCG><MaxCG>500</MaxCG>"
                           "<numRestarts>2</numRestarts></InvertParam></a>");
  const std::string path = "/a/InvertParam";

  const Handle<LinOpSystemSolver<LatticeFermion>> solveM(
      LinOpSystemSolverFactory<LatticeFermion>::Instance().createObject("CG_INVERTER", xml, path, M));
  LatticeFermion psi = zero;
  const SystemSolverResults_t result = (*solveM)(psi, chi);
  EXPECT_GT(result.n_count, 5); // of both runs, the second of which has little or nothing to do
  EXPECT_LT(result.n_count, 100);
  // The solver for M must undo M alone, although the method iterates on the normal equations; the
  // one created next has to undo M^dag M for the same input.
  EXPECT_LT(distance(*M, psi, chi), 1e-7);

  const Handle<MdagMSystemSolver<LatticeFermion>> solveMdagM(
      MdagMSystemSolverFactory<LatticeFermion>::Instance().createObject("CG_INVERTER", xml, path, M));
  psi = zero;
  (*solveMdagM)(psi, chi);
  EXPECT_LT(distance(MdagMLinOp<LatticeFermion>(M), psi, chi), 1e-7);

  const Handle<LinOpSystemSolver<LatticeFermion>> timing(
      LinOpSystemSolverFactory<LatticeFermion>::Instance().createObject("CG_INVERTER_TIMINGS", xml, path, M));
  const SystemSolverResults_t timed = (*timing)(psi, chi);
  // The timing solver reports fixed figures that owe nothing to the input, where MaxCG is 500 and
  // RsdCG is 1e-10.
  EXPECT_EQ(timed.n_count, 1000);
  EXPECT_EQ(toDouble(timed.resid), 1e-30);

  // The name lacks the final S, and an unknown name throws a string.
  EXPECT_THROW(LinOpSystemSolverFactory<LatticeFermion>::Instance().createObject("CG_INVERTER_TIMING", xml, path, M),
               std::string);
  // The timing solver is registered for M only, so the same name is unknown to the M^dag M
  // factory.
  EXPECT_THROW(MdagMSystemSolverFactory<LatticeFermion>::Instance().createObject("CG_INVERTER_TIMINGS", xml, path, M),
               std::string);
}

TEST_F(Solver, ParametersInXML)
{
  XMLReader xml = document("<a><b><RsdCG>1e-8</RsdCG><MaxCG>1000</MaxCG></b>"
                           "<c><RsdCG>1e-8 1e-7 1e-6</RsdCG><MaxCG>20</MaxCG></c></a>");
  const SysSolverCGParams param(xml, "/a/b");
  // The input leaves out numRestarts, which then counts as one run.
  EXPECT_EQ(param.numRestarts, 1);
  const MultiSysSolverCGParams multi(xml, "/a/c");
  // The several targets form a list, one for each system, while MaxCG is a single number for all.
  ASSERT_EQ(multi.RsdCG.size(), 3);
  EXPECT_EQ(toDouble(multi.RsdCG[1]), 1e-7);

  XMLBufferWriter out;
  push(out, "a");
  write(out, "InvertParam", param);
  write(out, "Multi", multi);
  pop(out);
  XMLReader back = document(out.str());
  std::string type;
  // The parameters were read without an invType, so writing has to add it for the output to serve
  // as a solver group again.
  read(back, "/a/InvertParam/invType", type);
  EXPECT_EQ(type, "CG_INVERTER");
  EXPECT_EQ(toDouble(SysSolverCGParams(back, "/a/InvertParam").RsdCG), 1e-8);
  EXPECT_EQ(MultiSysSolverCGParams(back, "/a/Multi").MaxCG, 20);
}

FATAL_TEST(Solver, Restarts, "read: invalid SysSolverCGParams::numRestarts = 0")
{
  XMLReader xml = document("<a><RsdCG>1e-8</RsdCG><MaxCG>1000</MaxCG><numRestarts>0</numRestarts></a>");
  SysSolverCGParams(xml, "/a");
}

FATAL_TEST(Solver, WrongNumberOfSlices, "a field of 2 slices for an operator of 3")
{
  setLattice(4, 4, 4, 8);
  const Scaled5 M(stateOf(randomGauge()));
  multi1d<LatticeFermion> chi(3), psi(2);
  // chi has the right three slices and psi only two, so the check has to look at psi as well.
  InvCG2(M, chi, psi, 1e-8, 10);
}

FATAL_TEST(Solver, HermitianWithoutConvergence, "too many CG iterations: count = 3")
{
  setLattice(4, 4, 4, 8);
  const MdagMLinOp<LatticeFermion> A(new UnprecWilsonLinOp(stateOf(randomGauge()), 0.1));
  LatticeFermion psi = zero;
  InvCG1(A, randomFermion(), psi, 1e-10, 3);
}
} // namespace
