// What operators inherit from their interfaces, what they refuse, and the records of their parameters.
#include "test_wilson.h"

#include "actions/ferm/fermacts/clover_fermact.h"
#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/fermacts/hamber_wu_fermact.h"
#include "actions/ferm/fermacts/parwilson_fermact.h"
#include "actions/ferm/fermacts/poly_cheb_fermact.h"
#include "actions/ferm/fermacts/wilson_fermact.h"

namespace {
using T = LatticeFermion;

// The initialiser of state calls start, and state is the first member, so lattice and
// registrations exist before the random fields are drawn. F stays without links until a deriv
// fills it.
struct Fields
{
  static State start()
  {
    setLattice(4, 2, 2, 4);
    WilsonTypeFermActsEnv::registerAll();
    return stateOf(randomGauge(), -1);
  }
  const State state = start();
  T chi = randomFermion(), psi = randomFermion();
  GaugeField F;
};
struct Operators : testing::Test, Fields
{
};

// One document with the elements of all the records: each reader has to pick out its own and pass
// over the rest.
const char* const everyParameter =
    "<a><Kappa>0.1</Kappa><clovCoeff>1.5</clovCoeff><H>0.7</H><u0>0.9</u0><boundary>1 1 1 -1</boundary><PolyParams>"
    "<degree>4</degree><order>0</order><LowerBound>1</LowerBound><UpperBound>9</UpperBound></PolyParams>"
    "<AuxFermAct><FermAct>WILSON</FermAct></AuxFermAct></a>";

template <class Params> Params parameters()
{
  XMLReader xml = document(everyParameter);
  Params param;
  read(xml, "/a", param);
  return param;
}

TEST_F(Operators, EveryRecordTakesItsOwnParameters)
{
  // The mass comes from Kappa as 1 / (2 * 0.1) - 4 = 1.
  EXPECT_EQ(toDouble(parameters<WilsonFermActParams>().Mass), 1);
  // The single clovCoeff also sets the temporal coefficient.
  EXPECT_EQ(toDouble(parameters<CloverFermActParams>().clovCoeffT), 1.5);
  EXPECT_EQ(toDouble(parameters<EvenOddPrecParWilsonFermActParams>().H), 0.7);
  EXPECT_EQ(toDouble(parameters<UnprecHamberWuFermActParams>().u0), 0.9);
  EXPECT_EQ(toDouble(parameters<PolyChebFermActParams>().UpperBound), 9);
}

TEST_F(Operators, AnActionsSolverInvertsItsOperator)
{
  XMLReader xml = document(everyParameter);
  const Handle S(EvenOddPrecCloverFermActEnv::createFermAct4D(xml, "/a"));
  const Handle solve(S->invLinOp(state, {"<I><RsdCG>1e-12</RsdCG><MaxCG>500</MaxCG></I>", "CG_INVERTER", "/I"}));
  (*solve)(psi, chi);
  T Mpsi;
  (*Handle(S->linOp(state)))(Mpsi, psi, PLUS);
  // Addresses are compared, so the solver must return the very subset object rb[1] and not an
  // equal copy. The next check is confined to those sites.
  EXPECT_EQ(&solve->subset(), &rb[1]);
  EXPECT_LT(maxDifference(Mpsi, chi, rb[1]), 1e-9);
}

TEST_F(Operators, ExactOnesTakeNoNoticeOfAPrecision)
{
  // MdagM takes over this pointer, so M is not deleted here. It must be set up by create before
  // MdagM uses it.
  EvenOddPrecParWilsonLinOp* const M = new EvenOddPrecParWilsonLinOp;
  M->create(state, 0.1, 0.3);
  const DiffMdagMLinOp<T> MdagM(M);
  GaugeField rough;
  MdagM.deriv(F, chi, psi, PLUS);
  // An operator without an approximation inherits a deriv that ignores the extra argument, so the
  // forces agree to the last bit.
  MdagM.deriv(rough, chi, psi, PLUS, 0.5);
  for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(rough[mu], F[mu]));
  // Rules out that two vanishing forces were compared.
  EXPECT_GT(toDouble(norm2(F)), 1);
}

// Blocks that each have the force `weight` on every link.
struct Blocks : EvenOddLinearOperator<LatticeStaggeredFermion>
{
  const FermBC<Field>& getFermBC() const override { return bc; }
// The operators do nothing and the forces ignore their fields. The weights are powers of two, so
// the total shows which block is absent: 11 would mean that oddEven is.
#define BLOCK(block, force, weight)                                                                                    \
  void block(Field&, const Field&, PlusMinus) const override {}                                                        \
  void force(GaugeField& F, const Field&, const Field&, PlusMinus) const override { F.resize(Nd), F = Real(weight); }
  BLOCK(evenEvenLinOp, derivEvenEvenLinOp, 1)
  BLOCK(evenOddLinOp, derivEvenOddLinOp, 2)
  BLOCK(oddEvenLinOp, derivOddEvenLinOp, 4)
  BLOCK(oddOddLinOp, derivOddOddLinOp, 8)

  const SimpleFermBC<Field> bc{Handle<GaugeBC<>>(new PeriodicGaugeBC), toArray({1, 1, 1, 1})};
};

TEST_F(Operators, TheForceOfAStaggeredMatrixIsThatOfItsFourBlocks)
{
  const LatticeStaggeredFermion x = zero;
  Blocks().deriv(F, x, x, PLUS);
  // Each block taken once gives 1 + 2 + 4 + 8 = 15 times the unit matrix.
  EXPECT_EQ(maxDifference(F[Nd - 1], LatticeColorMatrix(15)), 0);
}

FATAL_TEST(Operators, NoForce, "deriv: not implemented")
{
  Fields f;
  // The qualified name bypasses virtual dispatch and runs the interface's own deriv rather than
  // the override. The next test does the same for a block.
  UnprecWilsonLinOp(f.state, 0.1).DiffOperator::deriv(f.F, f.chi, f.psi, PLUS);
}
FATAL_TEST(Operators, NoForceOfABlock, "EvenOdd: not implemented")
{
  Fields f;
  EvenOddPrecWilsonLinOp(f.state, 0.1).EvenOddBlocks::derivEvenOddLinOp(f.F, f.chi, f.psi, PLUS);
}
FATAL_TEST(Operators, NoForceOfHamberWu, "Hamber-Wu deriv not correct yet")
{
  Fields f;
  UnprecHamberWuLinOp(f.state, 0.1, 1).deriv(f.F, f.chi, f.psi, PLUS);
}
// Only checkerboard 0 has been factored by choles, so the determinant of checkerboard 1 has no
// factors to be read from.
FATAL_TEST(Operators, DeterminantOfTheOtherCheckerboard, "You sure you shouldn't be asking invclov?")
{
  const Fields f;
  WrenCloverTerm A(f.state, {});
  A.choles(0);
  A.cholesDet(1);
}
FATAL_TEST(Operators, NoReaderOfCloverBlocks, "clover reader not implemented") { parameters<PrimitiveClovTriang>(); }
} // namespace
