// What actions offer to programs of one's own, and no measurement asks for.
#include "test_wilson.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/fermacts/unprec_ovlap_contfrac5d_fermact_array_w.h"

namespace {
using ArrayOperator = LinearOperatorArray<LatticeFermion>;

class Interfaces : public testing::Test
{
protected:
  // The lattice has to be laid out before any field is made, and the registrations have to run
  // before createFromGroup can find an action by name. Both happen once for the suite, while the
  // member u is drawn anew for each test.
  static void SetUpTestSuite()
  {
    setLattice(4, 2, 2, 4);
    WilsonTypeFermActsEnv::registerAll();
  }
  const GaugeField u = randomGauge();
};

TEST_F(Interfaces, ShiftedNormalEquationsOfAnAction)
{
  for (const std::string name : {"WILSON", "UNPRECONDITIONED_CLOVER"}) {
    const Handle<WilsonTypeFermAct<LatticeFermion>> S(createFromGroup<WilsonTypeFermActFactory>(
        {"<F><Mass>0.3</Mass><clovCoeff>1</clovCoeff><boundary>1 1 1 -1</boundary></F>", name, "/F"}));
    const State state(S->createState(u));
    // The two residuals belong to the two shifts below, one each.
    const Handle<MdagMMultiSystemSolver<LatticeFermion>> solve(
        S->mInvMdagM(state, {"<I><RsdCG>1e-11 1e-11</RsdCG><MaxCG>500</MaxCG></I>", "CG_INVERTER", "/I"}));
    const Handle<LinearOperator<LatticeFermion>> M(S->linOp(state));
    const LatticeFermion chi = randomFermion();
    const multi1d<Real> shifts = realArray({0.1, 2});
    multi1d<LatticeFermion> psi;
    (*solve)(psi, shifts, chi);

    for (int n = 0; n < shifts.size(); ++n) {
      LatticeFermion Mpsi, MdagMpsi;
      (*M)(Mpsi, psi[n], PLUS);
      (*M)(MdagMpsi, Mpsi, MINUS);
      // The solution for shift s has to satisfy (M^dagger M + s) psi = chi on the subset of the
      // solver. The norms are squared, so 1e-20 allows a relative error of 1e-10, ten times the
      // 1e-11 asked of the solver.
      EXPECT_LT(toDouble(norm2(MdagMpsi + shifts[n] * psi[n] - chi, solve->subset()) / norm2(chi)), 1e-20) << name;
    }
  }
}

UnprecOvlapContFrac5DFermActArray continuedFraction(const GaugeField& u)
{
  XMLReader xml = document("<F><Mass>0.3</Mass><RatPolyDeg>5</RatPolyDeg><ApproximationType>ZOLOTAREV"
                           "</ApproximationType><ApproxMin>0.4</ApproxMin><ApproxMax>6.6</ApproxMax><AuxFermAct>"
                           "<FermAct>UNPRECONDITIONED_WILSON</FermAct><Mass>-1.4</Mass><boundary>1 1 1 1</boundary>"
                           "</AuxFermAct></F>");
  return {stateOf(u, -1)->getFermBC(), UnprecOvlapContFrac5DFermActParams(xml, "/F")};
}

TEST_F(Interfaces, IntervalsOfOverlapStates)
{
  const auto S = continuedFraction(u);
  // createState hands out a bare pointer, so the handle takes ownership and frees the state once
  // both bounds are copied out as doubles.
  const auto interval = [](OverlapConnectState* made) {
    const Handle<OverlapConnectState> state(made);
    return std::pair(toDouble(state->getApproxMin()), toDouble(state->getApproxMax()));
  };
  EXPECT_EQ(interval(S.createState(u)), std::pair(0.0, 8.0));
  EXPECT_EQ(interval(S.createState(u, Real(0.5))), std::pair(0.5, 8.0));
  EXPECT_EQ(interval(S.createState(u, Real(0.5), Real(6.0))), std::pair(0.5, 6.0));
  // With eigenvalues given, the lower bound is the largest of their magnitudes: 0.1 and -0.25 give
  // 0.25.
  EXPECT_EQ(interval(S.createState(u, realArray({0.1, -0.25}), multi1d<LatticeFermion>(2), Real(7.0))),
            std::pair(0.25, 7.0));
  // One eigenvalue with two eigenvectors cannot be paired, and the constructor throws a string.
  EXPECT_THROW(OverlapConnectState(stateOf(u)->getFermBC(), u, realArray({0.1}), multi1d<LatticeFermion>(2), Real(7.0)),
               std::string);
}

TEST_F(Interfaces, NormalOperatorOfTheNonHermitianContinuedFraction)
{
  const auto S = continuedFraction(u);
  const State state(S.createState(u));
  const Handle<ArrayOperator> M(S.lnonHermLinOp(state)), MdagM(S.lnonHermMdagM(state));
  multi1d<LatticeFermion> psi = M->newField(), Mpsi = M->newField(), MdagMpsi = M->newField();
  for (LatticeFermion& slice : psi) gaussian(slice);
  (*M)(Mpsi, psi, PLUS);
  (*MdagM)(MdagMpsi, psi, PLUS);
  // The product of psi with M^dagger M psi is the squared norm of M psi, whatever M is, so the
  // ratio has to be 1.
  EXPECT_NEAR(toDouble(innerProductReal(psi, MdagMpsi) / norm2(Mpsi)), 1, 1e-12);
}
} // namespace
