// The multi-shift conjugate gradient, and the solvers that five-dimensional actions make.
#include "test_wilson.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/invert/invcg1.h"
#include "actions/ferm/invert/minvcg.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "fermact5d.h"

namespace {
using T = LatticeFermion;
using Five = multi1d<T>;

multi1d<Real> reals(std::initializer_list<double> values)
{
  multi1d<Real> array(values.size());
  std::copy(values.begin(), values.end(), array.begin());
  return array;
}
// The target stays text so that one string can hold several, such as "1e-8 1e-8", one for each
// shift.
GroupXML_t inverter(const std::string& RsdCG)
{
  return {"<I><RsdCG>" + RsdCG + "</RsdCG><MaxCG>500</MaxCG></I>", "CG_INVERTER", "/I"};
}

// A + shift on the subset of A. It keeps a reference to A, which must therefore outlive it.
class Shifted : public LinearOperator<T>
{
public:
  Shifted(const LinearOperator<T>& A, const Real& shift) : A(A), shift(shift) {}
  void operator()(T& chi, const T& psi, PlusMinus isign) const override
  {
    A(chi, psi, isign);
    chi[subset()] += shift * psi;
  }
  const OrderedSubset& subset() const override { return A.subset(); }
  // The norm of (A + shift) psi - chi relative to that of chi, both on the subset, which makes it
  // comparable with RsdCG.
  double residual(const T& psi, const T& chi) const
  {
    T r;
    (*this)(r, psi, PLUS);
    return std::sqrt(toDouble(norm2(r - chi, subset()) / norm2(chi, subset())));
  }

private:
  const LinearOperator<T>& A;
  const Real shift;
};

// A base class is constructed before the members of what derives from it, so the lattice is laid
// out before any field is created.
struct Problem
{
  Problem() { setLattice(4, 4, 4, 8); }
};
// The members depend on their order, since A is built from state. The fatal tests create this
// struct by themselves, without the fixture.
struct WilsonProblem : Problem
{
  const State state = stateOf(randomGauge(), -1);
  const MdagMLinOp<T> A{new EvenOddPrecWilsonLinOp(state, 0.1)};
  const T chi = randomFermion();
  multi1d<T> psi;
  // No solve counts to -1, so a test that finds 0 knows that the solver wrote it.
  int n_count = -1;
};
struct MultiShift : testing::Test, WilsonProblem
{
};

TEST_F(MultiShift, EveryShiftMeetsItsOwnTargetAndThenRests)
{
  // Unsorted, two smallest ones, of which the base has the loosest target.
  const multi1d<Real> shifts = reals({3, -0.1, 400, -0.1, 0}), RsdCG = reals({1e-11, 1e-3, 1e-6, 1e-10, 1e-7});
  MInvCG(A, chi, psi, shifts, RsdCG, 500, n_count);
  ASSERT_EQ(psi.size(), 5);
  // Counts the iterations of the slowest shift when each is solved alone, to be compared with the
  // shared solve.
  int longest = 0;
  for (int s = 0; s < 5; ++s) {
    const Shifted shifted(A, shifts[s]);
    T single = zero;
    // From a zero start, the shared solve and a single one run through the same iterates in exact
    // arithmetic. They end alike only if a shift is no longer updated once it meets its own
    // target.
    longest = std::max(longest, InvCG1(shifted, chi, single, RsdCG[s], 500).n_count);
    EXPECT_LT(shifted.residual(psi[s], chi), toDouble(RsdCG[s])) << s;
    EXPECT_LT(maxDifference(psi[s], single, rb[1]), 1e-11) << s; // the same iterate, not merely the same solution
  }
  // MInvCG numbers its steps from 0, so the count is one below that of InvCG1 for the same number
  // of iterations.
  EXPECT_EQ(n_count, longest - 1);
}

TEST_F(MultiShift, TheFirstStepEndsTheSolveOnlyIfItServesAllShifts)
{
  // A target of 10 is met by the first step, which gives the count 0.
  MInvCG(A, chi, psi, reals({0, 1}), reals({10, 10}), 500, n_count);
  EXPECT_EQ(n_count, 0);
  // Now shift 0 is content after the first step but shift 1 is not. Stopping on the base alone
  // would leave psi[1] far from 1e-9.
  MInvCG(A, chi, psi, reals({0, 1}), reals({10, 1e-9}), 500, n_count);
  EXPECT_LT(Shifted(A, 1).residual(psi[1], chi), 1e-9);
}

TEST_F(MultiShift, ATinySourceGivesZeroAndOtherSitesAndEntriesStay)
{
  psi.resize(3);
  psi = chi;
  // The limit of 0 iterations means that the solver has to notice the tiny source before it
  // iterates. Two shifts meet an array of three, to show what happens to the spare entry.
  MInvCG(A, T(1e-14 * chi), psi, reals({0, 1}), reals({1e-8, 1e-8}), 0, n_count);
  EXPECT_EQ(n_count, 0);
  ASSERT_EQ(psi.size(), 3);
  EXPECT_EQ(toDouble(norm2(psi[1], rb[1])), 0);
  // The operator lives on checkerboard 1, so the sites of checkerboard 0 keep the bits they had.
  EXPECT_TRUE(sameBits(psi[1], chi, rb[0]));
  EXPECT_TRUE(sameBits(psi[2], chi));
}

// Two Wilson matrices side by side, of masses m and m + 1, by checkerboards.
class TwoMasses : public EvenOddPrecConstDetLinearOperatorArray<T>
{
public:
  TwoMasses(const State& state, double m) : M{{state, m}, {state, m + 1}} {}
  int size() const override { return 2; }
  const FermBC<T>& getFermBC() const override { return M[0].getFermBC(); }
// Each block acts on both slices separately. Nothing couples them, so a solution can be checked
// slice by slice with the ordinary Wilson matrix.
#define BLOCK(block)                                                                                                   \
  void block(Five& chi, const Five& psi, PlusMinus isign) const override                                               \
  {                                                                                                                    \
    for (int i = 0; i < 2; ++i) M[i].block(chi[i], psi[i], isign);                                                     \
  }
  BLOCK(evenEvenLinOp);
  BLOCK(evenEvenInvLinOp);
  BLOCK(evenOddLinOp);
  BLOCK(oddEvenLinOp);
  BLOCK(oddOddLinOp);

private:
  const EvenOddPrecWilsonLinOp M[2];
};
// The same two matrices on the full lattice, without preconditioning, put together by unprecLinOp
// from the blocks of TwoMasses.
class UnprecTwoMasses : public UnprecLinearOperatorArray<T>
{
public:
  UnprecTwoMasses(const State& state, double m) : M(state, m) {}
  int size() const override { return 2; }
  const FermBC<T>& getFermBC() const override { return M.getFermBC(); }
  void operator()(Five& chi, const Five& psi, PlusMinus isign) const override { M.unprecLinOp(chi, psi, isign); }

private:
  const TwoMasses M;
};

// A minimal five-dimensional action around a given operator. Mass 0.1 serves the quark and mass 1
// the PV operator, so a solver that was handed the wrong one gives a large residual.
template <class Base, class LinOp> struct TwoMassAction : Base
{
  TwoMassAction() { WilsonTypeFermActsEnv::registerAll(); }
  Real getQuarkMass() const override { return 0.1; }
  int size() const override { return 2; }
  // The caller owns the new operator.
  LinOp* linOp(State state) const override { return new LinOp(state, 0.1); }
  LinOp* linOpPV(State state) const override { return new LinOp(state, 1); }

  // From here on the overrides complete the interface without behaviour. The null pointers must be
  // replaced before a test can use these solvers.
  const CreateFermState<T>& getCreateState() const override { notImplemented("getCreateState"); }
  SystemSolver<T>* qprop(State, const GroupXML_t&) const override { return nullptr; }
  LinearOperatorArray<T>* hermitianLinOp(State) const override { return nullptr; }
  LinearOperator<T>* linOp4D(State, const Real&, const GroupXML_t&) const override { return nullptr; }
  LinearOperator<T>* DeltaLs(State, const GroupXML_t&) const override { return nullptr; }
};
using PrecAction = TwoMassAction<EvenOddPrecConstDetWilsonTypeFermAct5D<T>, TwoMasses>;
using UnprecAction = TwoMassAction<UnprecWilsonTypeFermAct5D<T>, UnprecTwoMasses>;

Five randomFive()
{
  Five chi(2);
  for (T& slice : chi) gaussian(slice);
  return chi;
}
// Unlike Shifted::residual this norm is absolute, not divided by that of chi. The array operator
// is applied first, then shift * psi - chi is added on its subset.
double residual(const LinearOperatorArray<T>& A, const Five& psi, const Five& chi, const Real& shift = 0)
{
  Five r(2);
  A(r, psi, PLUS);
  for (int i = 0; i < 2; ++i) r[i][A.subset()] += shift * psi[i] - chi[i];
  return std::sqrt(toDouble(norm2(r, A.subset())));
}
// Takes ownership of the solver and starts it from zero. The result is copied out only if the
// caller passes a place for it.
template <class Solver> Five solution(Solver* made, const Five& chi, SystemSolverResults_t* result = nullptr)
{
  const Handle<Solver> solver(made);
  Five psi(solver->size());
  psi = zero;
  const SystemSolverResults_t solved = (*solver)(psi, chi);
  if (result) *result = solved;
  return psi;
}

TEST_F(MultiShift, FiveDimensionalActionsHandEachSolverItsOperator)
{
  const PrecAction action;
  const Five source = randomFive();
  const GroupXML_t cg = inverter("1e-11");
  const multi1d<Real> shifts = reals({2, 0.5});
  for (const bool PV : {false, true}) {
    // Built apart from the action but with the masses its linOp and linOpPV use, so the check does
    // not rest on the operator that the action hands out.
    const Handle<LinearOperatorArray<T>> M(new TwoMasses(state, PV ? 1 : 0.1));
    const MdagMLinOpArray<T> MdagM(M);
    EXPECT_LT(residual(*M, solution(PV ? action.invLinOpPV(state, cg) : action.invLinOp(state, cg), source), source),
              1e-7);
    EXPECT_LT(residual(MdagM, solution(PV ? action.invMdagMPV(state, cg) : action.invMdagM(state, cg), source), source),
              1e-7);

    const Handle<MultiSystemSolverArray<T>> multi(PV ? action.mInvMdagMPV(state, cg) : action.mInvMdagM(state, cg));
    // Three entries are offered for two shifts. This solver resizes the array to 2, whereas MInvCG
    // leaves a longer array as it is.
    multi1d<Five> solutions(3);
    EXPECT_GT((*multi)(solutions, shifts, source).n_count, 0);
    ASSERT_EQ(solutions.size(), 2);
    for (int s = 0; s < 2; ++s) EXPECT_LT(residual(MdagM, solutions[s], source, shifts[s]), 1e-7);
  }
}

TEST_F(MultiShift, BothFiveDimensionalDriversReportTheTrueResidual)
{
  const Five source = randomFive();
  // The preconditioned driver iterates on one checkerboard but returns a solution on both, so
  // either driver is measured against the full matrix.
  const UnprecTwoMasses M(state, 0.1);
  for (auto* qpropT : {PrecAction().qpropT(state, inverter("1e-7")), UnprecAction().qpropT(state, inverter("1e-7"))}) {
    SystemSolverResults_t result;
    const double r = residual(M, solution(qpropT, source, &result), source);
    EXPECT_LT(r, 1e-4);
    // The reported residual has to be the absolute norm too, within one part in a million.
    EXPECT_NEAR(toDouble(result.resid), r, 1e-6 * r);
  }
}

void solveFor(const multi1d<Real>& shifts, const multi1d<Real>& RsdCG, int MaxCG)
{
  WilsonProblem p;
  MInvCG(p.A, p.chi, p.psi, shifts, RsdCG, MaxCG, p.n_count);
}
FATAL_TEST(MultiShift, Lengths, "MInvCG: number of shifts and residuals must match")
{
  solveFor(reals({0, 1}), reals({1e-8}), 100);
}
// Three iterations are too few for 1e-8. The spelling of the expected text is that of the
// library's message.
FATAL_TEST(MultiShift, Iterations, "too many CG iterationns: 3") { solveFor(reals({0}), reals({1e-8}), 3); }
// The huge limit leaves the test for finite numbers as the one that has to end the solve.
FATAL_TEST(MultiShift, NotFinite, "the residual is not finite") { solveFor(reals({NAN}), reals({1e-8}), 1 << 30); }
// Two targets cannot be matched to three shifts; a single target, as in the tests above, serves
// them all.
FATAL_TEST(MultiShift, Targets, "MdagMMultiSysSolverCG: shifts incompatible")
{
  const WilsonProblem p;
  multi1d<Five> psi;
  (*PrecAction().mInvMdagM(p.state, inverter("1e-8 1e-8")))(psi, reals({1, 2, 3}), randomFive());
}
FATAL_TEST(MultiShift, Slices, "PrecFA5DQprop: sizes wrong")
{
  const WilsonProblem p;
  Five psi(1);
  (*PrecAction().qpropT(p.state, inverter("1e-8")))(psi, randomFive());
}
// Here psi has the right length and the source does not. The leading space keeps this text apart
// from that of PrecFA5DQprop.
FATAL_TEST(MultiShift, SlicesOfTheSource, " FA5DQprop: sizes wrong")
{
  const WilsonProblem p;
  Five psi(2);
  (*UnprecAction().qpropT(p.state, inverter("1e-8")))(psi, Five(3));
}
FATAL_TEST(MultiShift, SlicesOfTheShiftedSource, "MinvCG: a source of 3 slices for an operator of 2")
{
  const WilsonProblem p;
  multi1d<Five> psi;
  (*PrecAction().mInvMdagM(p.state, inverter("1e-8")))(psi, reals({1}), Five(3));
}
// The first solve finds the count it needs. Given that same count as the limit, an identical solve
// must fail, since reaching the limit is an error even if the target is met there.
FATAL_TEST(MultiShift, TheLastPermittedIterationIsTooLate, "too many CG iterationns")
{
  WilsonProblem p;
  MInvCG(p.A, p.chi, p.psi, reals({0}), reals({1e-3}), 500, p.n_count);
  MInvCG(p.A, p.chi, p.psi, reals({0}), reals({1e-3}), p.n_count, p.n_count);
}
} // namespace
