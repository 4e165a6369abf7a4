// Five-dimensional operators against their formulas, the solver's road in lanes against the plain one, and what the
// domain-wall actions make of them.
#include "test_slices.h"

#include "actions/ferm/fermacts/dwf_fermact_array_w.h"
#include "actions/ferm/fermacts/nef_fermact_array_w.h"
#include "actions/ferm/fermacts/unprec_dwftransf_fermact_w.h"
#include "actions/ferm/linop/dwffld_w.h"
#include "actions/ferm/linop/unprec_dwftransf_linop_w.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "actions/ferm/qprop/dwf_ward_identity_w.h"
#include "util/ferm/transf.h"

#include <random>

namespace {
// A step of 0 gives the same coefficient on each slice; ramp(3, 1.2, 0.3) gives 1.2, 1.5, 1.8.
multi1d<Real> ramp(int N5, double first, double step)
{
  multi1d<Real> c(N5);
  for (int s = 0; s < N5; ++s) c[s] = first + step * s;
  return c;
}
AnisoParam_t anisotropy() { return {.anisoP = true, .t_dir = 2, .xi_0 = 2.0, .nu = 0.9}; }

// Dense; with chirality 0 it commutes with the hopping term.
SliceMatrix randomMatrix(int N5, double diagonal, double chirality)
{
  // The default seed is fixed, so the processes of a parallel run draw the same matrices, as long
  // as they make the same calls in the same order.
  static std::mt19937 generator;
  std::uniform_real_distribution<double> entry(-0.3, 0.3);
  SliceMatrix X(N5, diagonal);
  for (int k = 0; k < N5 * N5; ++k) {
    const double a = entry(generator);
    X.add(k / N5, k % N5, a, chirality * entry(generator));
  }
  return X;
}

using Wall = OnRandomLinks;

// Written out, this is (1 + b5 D_W) psi + (c5 D_W - 1) o, where o takes the plus half from the
// slice below and the minus half from the slice above. At the two walls the neighbour lies at the
// other end and carries the factor -m_q.
Field5 formula(State state, const multi1d<Real>& b5, const multi1d<Real>& c5, const Field5& psi,
               const AnisoParam_t& aniso = {})
{
  const UnprecWilsonLinOp D_W(state, -M5, aniso);
  const int N5 = psi.size();
  Field5 chi(N5);
  for (int s = 0; s < N5; ++s) {
    // Adding N5 keeps the remainder from being negative: for s = 0 and N5 = 3 the slice below is
    // (0 + 3 - 1) % 3 = 2.
    const LatticeFermion o = (s == 0 ? -m_q : 1.0) * chiralProjectPlus(psi[(s + N5 - 1) % N5]) +
                             (s == N5 - 1 ? -m_q : 1.0) * chiralProjectMinus(psi[(s + 1) % N5]);
    chi[s] = psi[s] - o + applied(D_W, LatticeFermion(b5[s] * psi[s] + c5[s] * o));
  }
  return chi;
}

TEST_F(Wall, EveryOperatorIsItsFormula)
{
  for (const int N5 : {2, 3, 8}) {
    const Field5 psi = randomField(N5), other = randomField(N5);
    // The formula fixes the whole operator for PLUS, and adjointError ties MINUS to it. The
    // even-odd operator can then be compared with the whole one for either sign.
    const auto check = [&](const UnprecDWLikeLinOpBaseArray& whole, const EvenOddPrecDWLikeLinOpBaseArray& evenOdd,
                           const Field5& expected) {
      EXPECT_LT(distance(applied(whole, psi), expected), 1e-14);
      EXPECT_LT(adjointError(whole, other, psi), 1e-11);
      EXPECT_LT(adjointError(evenOdd, other, psi), 1e-11);
      for (const PlusMinus isign : bothSigns) {
        // back starts as a field unrelated to psi, so the inverse has to produce the even half
        // itself and leave the odd half untouched to the last bit.
        Field5 chi(N5), back = other;
        evenOdd.unprecLinOp(chi, psi, isign);
        EXPECT_LT(distance(chi, applied(whole, psi, isign)), 1e-14);
        evenOdd.evenEvenLinOp(chi, psi, isign);
        evenOdd.evenEvenInvLinOp(back, chi, isign);
        EXPECT_LT(distance(back, psi, rb[0]), 1e-14);
        EXPECT_EQ(distance(back, other, rb[1]), 0);
      }
    };
    const auto all = [N5](double c) { return ramp(N5, c, 0); };
    const multi1d<Real> b5 = ramp(N5, 1.2, 0.3), c5 = ramp(N5, 0.6, -0.1);
    // Apart from the anisotropy the four kinds differ in b5 and c5: 1 and 0, 1.5 and 0.4, 1 and 1,
    // then a value per slice. Mind the arguments: EvenOddPrecGenNEFDWLinOpArray takes m_q before
    // the coefficients, UnprecNEFDWLinOpArray after them.
    check(UnprecDWLinOpArray(state, M5, m_q, N5, anisotropy()),
          EvenOddPrecDWLinOpArray(state, M5, m_q, N5, anisotropy()), formula(state, all(1), all(0), psi, anisotropy()));
    check(UnprecNEFDWLinOpArray(state, M5, all(1.5), all(0.4), m_q, N5),
          EvenOddPrecNEFDWLinOpArray(state, M5, 1.5, 0.4, m_q, N5), formula(state, all(1.5), all(0.4), psi));
    check(UnprecOvDWLinOpArray(state, M5, m_q, N5), EvenOddPrecOvDWLinOpArray(state, M5, m_q, N5),
          formula(state, all(1), all(1), psi));
    check(UnprecNEFDWLinOpArray(state, M5, b5, c5, m_q, N5), EvenOddPrecGenNEFDWLinOpArray(state, M5, m_q, b5, c5, N5),
          formula(state, b5, c5, psi));
  }
}

TEST_F(Wall, CreatingAgainForgetsTheOperatorBefore)
{
  const multi1d<Real> b5 = ramp(3, 1.2, 0.3), c5 = ramp(3, 0.6, -0.1);
  EvenOddPrecGenNEFDWLinOpArray M;
  // The first set-up has other links, other masses and five slices, and checkLanes uses it once,
  // so whatever the operator keeps for its work is filled before the second create.
  M.create(stateOf(randomGauge()), 1.1, 0.7, ramp(5, 1, 0), ramp(5, 0, 0), 5);
  checkLanes(M);
  M.create(state, M5, m_q, b5, c5, 3);
  checkLanes(M);
  const Field5 psi = randomField(3);
  Field5 chi(3);
  M.unprecLinOp(chi, psi, PLUS);
  EXPECT_LT(distance(chi, formula(state, b5, c5, psi)), 1e-14);
  // Dminus is 1 - c5 D_W on one slice; slice 2 has c5 = 0.6 - 2 * 0.1 = 0.4.
  M.Dminus(chi[0], psi[0], PLUS, 2);
  EXPECT_LT(distance(chi[0], LatticeFermion(psi[0] - c5[2] * applied(UnprecWilsonLinOp(state, -M5), psi[0]))), 1e-14);
}

TEST_F(Wall, FlopCounts)
{
  // The hopping term counts per site: 16 slices of 1320. The operator below counts for the node: 2
  // * 4 * 1344 + 696 = 11448, times half of its sites.
  EXPECT_EQ(WrenWilsonDslashArray(state, 16).nFlops(), 21120u);
  EXPECT_EQ(EvenOddPrecDWLinOpArray(state, M5, m_q, 4, {}).nFlops(),
            (2 * 4 * 1344u + 216 + 384 + 96) * Layout::sitesOnNode() / 2);
}

TEST_F(Wall, LanesGiveWhatTheBlocksGive)
{
  for (const int N5 : {1, 2, 3, 4, 5, 8, 11})
    for (const auto& [left, right] : {std::pair(0, 0), {0, 1}, {1, 0}, {1, 1}}) {
      // The first matrix has a chiral part in each case. The second and third commute with the
      // hopping term when left or right is 0; the four pairs cover neither, one, the other and
      // both.
      const SliceBlocks M{randomMatrix(N5, 3, 1), randomMatrix(N5, 1, left), randomMatrix(N5, -0.5, right)};
      checkLanes(UnprecSliceLinOp(state, M));
      checkLanes(EvenOddPrecSliceLinOp(state, M));
    }
}

TEST_F(Wall, WholeOperatorTakesAnOddExtent)
{
  setLattice(4, 3, 4, 4);
  // The links have to be drawn after the lattice is set. An extent of 3 joins sites of one
  // checkerboard across the edge, so only the whole operator is tried.
  const State odd = stateOf(randomGauge());
  const multi1d<Real> b5 = ramp(3, 1.2, 0.3), c5 = ramp(3, 0.6, -0.1);
  const UnprecNEFDWLinOpArray M(odd, M5, b5, c5, m_q, 3);
  const Field5 psi = randomField(3);
  EXPECT_LT(distance(applied(M, psi), formula(odd, b5, c5, psi)), 1e-14);
  checkLanes(M);
}

TEST_F(Wall, ForcesAreTheDerivatives)
{
  constexpr int N5 = 3;
  const auto check = [&](const auto& make) { checkForce(u, N5, make); };
  const multi1d<Real> b5 = ramp(N5, 1.2, 0.3), c5 = ramp(N5, 0.6, -0.1);
  check([](State s) { return UnprecDWLinOpArray(s, M5, m_q, N5, anisotropy()); });
  check([](State s) { return EvenOddPrecDWLinOpArray(s, M5, m_q, N5, anisotropy()); });
  check([&](State s) { return UnprecNEFDWLinOpArray(s, M5, b5, c5, m_q, N5); });
  check([&](State s) { return EvenOddPrecGenNEFDWLinOpArray(s, M5, m_q, b5, c5, N5); });
}

TEST_F(Wall, ForcesOfTheBlocksMakeUpThatOfTheWholeOperator)
{
  const multi1d<Real> b5 = ramp(3, 1.2, 0.3), c5 = ramp(3, 0.6, -0.1);
  const Field5 chi = randomField(3), psi = randomField(3);
  for (const PlusMinus isign : bothSigns) {
    // whole starts empty and has to be sized by deriv; blocks starts as the links, which would
    // stay in the result if the forces were added instead of assigned.
    GaugeField whole, blocks = u;
    UnprecNEFDWLinOpArray(state, M5, b5, c5, m_q, 3).deriv(whole, chi, psi, isign);
    EvenOddPrecGenNEFDWLinOpArray(state, M5, m_q, b5, c5, 3).derivUnprecLinOp(blocks, chi, psi, isign);
    for (int mu = 0; mu < Nd; ++mu) EXPECT_LT(maxDifference(blocks[mu], whole[mu]), 1e-11);
  }
}

TEST_F(Wall, ChiralShiftsUndoEachOther)
{
  for (const int N5 : {1, 4}) {
    const Field5 psi = randomField(N5);
    Field5 shifted, back;
    DwfFld(shifted, psi, PLUS);
    DwfFld(back, shifted, MINUS);
    EXPECT_EQ(distance(back, psi), 0);
  }
}

// The over mass, b5 and c5 have to agree with M5, 1.5 and 0.4 in
// PauliVillarsIsTheOperatorOfMassOne, which builds its operators directly and asks for a distance
// of 0.
auto wallAction(const std::string& name)
{
  return action<WilsonTypeFermAct5DFactory>(
      name, "<OverMass>1.7</OverMass><Mass>0.5</Mass><N5>3</N5><b5>1.5</b5><c5>0.4</c5>");
}

template <class Params> Params recordOf(const std::string& elements)
{
  XMLReader xml = document("<A><OverMass>1.7</OverMass><Mass>0.5</Mass>" + elements + "</A>");
  Params params;
  read(xml, "/A", params);
  return params;
}

TEST_F(Wall, FourDimensionalOperatorUndoesThePropagator)
{
  const LatticeFermion chi = randomFermion();
  for (const std::string name : {"DWF", "NEF", "UNPRECONDITIONED_NEF"}) {
    const auto S = wallAction(name);
    LatticeFermion psi = zero;
    (*Handle(S->qprop(state, inverter())))(psi, chi);
    const Handle D4(S->linOp4D(state, 0.5, inverter()));
    // The propagator is (1/D4 - 1) / (1 - m), without its contact term. For m = 0.5 the sum 0.5 *
    // psi + chi is therefore the inverse of D4 on chi, and D4 has to give chi back.
    EXPECT_LT(distance(applied(*D4, LatticeFermion(0.5 * psi + chi)), chi), 1e-9) << name;
    EXPECT_LT(adjointError(*D4, randomFermion(), chi), 1e-7) << name;
  }
}

// Correlators would not notice a wrong sign.
TEST_F(Wall, BothKindsOfSourceGiveOnePropagator)
{
  setLattice(2, 2, 2, 4);
  const State small = stateOf(randomGauge());
  LatticePropagator source, q[2];
  gaussian(source);
  // One of the twelve columns, colour 1 and spin 2, is a source of zero, which both ways have to
  // get through.
  FermToProp(LatticeFermion(zero), source, 1, 2);
  for (const std::string name : {"DWF", "NEF", "ZOLO_NEF", "UNPRECONDITIONED_NEF"}) {
    for (const bool obsvP : {false, true}) {
      XMLBufferWriter xml;
      int iterations;
      wallAction(name)->quarkProp(q[obsvP], xml, source, -1, 3, small, inverter(), QUARK_SPIN_TYPE_FULL, obsvP,
                                  iterations);
    }
    EXPECT_LT(maxDifference(q[0], q[1]), 1e-8) << name;
  }
}

// The measurements go column by column; here the five-dimensional propagator is held whole.
TEST_F(Wall, WardIdentityOfAWholePropagator)
{
  setLattice(2, 2, 2, 4);
  const State small = stateOf(randomGauge());
  // The leading :: is needed: the variable being declared hides the function of the same name in
  // its own initialiser.
  const auto action = ::action<WilsonTypeFermAct5DFactory>("DWF", "<OverMass>1.7</OverMass><Mass>0.5</Mass><N5>2</N5>");
  const Handle solver(action->qpropT(small, inverter()));
  LatticePropagator source, q, q_mp;
  multi1d<LatticePropagator> S(2);
  gaussian(source);
  // Column 7, for example, is colour 7 / 4 = 1 and spin 7 % 4 = 3.
  for (int column = 0; column < Nc * Ns; ++column) {
    LatticeFermion eta;
    PropToFerm(source, eta, column / Ns, column % Ns);
    Field5 chi(2), psi(2);
    // The plus half of the source enters on the first slice and the minus half on the last, here
    // slices 0 and 1.
    chi[0] = chiralProjectPlus(eta), chi[1] = chiralProjectMinus(eta);
    psi = zero;
    (*solver)(psi, chi);
    for (int s = 0; s < 2; ++s) FermToProp(psi[s], S[s], column / Ns, column % Ns);
    FermToProp(quarkAt(psi, 0), q, column / Ns, column % Ns);
    FermToProp(quarkAt(psi, 1), q_mp, column / Ns, column % Ns);
  }
  const auto violation = [&](double mass) {
    testing::internal::CaptureStdout();
    check_dwf_ward_identity(small->getLinks(), S, source, q, q_mp, mass, 3);
    const std::string console = testing::internal::GetCapturedStdout(), label = "Ward Identity violation: ";
    // Only the primary process reads the text. The others contribute 0, and the sum gives the same
    // value to all.
    double value = Layout::primaryNode() ? std::stod(console.substr(console.find(label) + label.size())) : 0;
    Skua_sum_double(&value);
    return value;
  };
  // The identity is one between real parts. What is left, the imaginary part of the contact term, vanishes for a point.
  const double left = 2 * std::sqrt(toDouble(norm2(imag(localInnerProduct(source, q)))));
  EXPECT_NEAR(violation(0.5), left, 1e-7);
  // A mass other than that of the solve must break the identity clearly; otherwise the check above
  // would prove little.
  EXPECT_GT(violation(0.4), left + 1);
}

TEST_F(Wall, RecordsAreRead)
{
  // The inner group wins over the element outside it, 1.25 over 1.7, while Mass is still taken
  // from outside.
  const auto shamir = recordOf<EvenOddPrecDWFermActArrayParams>(
      "<ChiralParam><OverMass>1.25</OverMass><N5>8</N5><a5>2</a5></ChiralParam>");
  EXPECT_EQ(std::tuple(toDouble(shamir.OverMass), toDouble(shamir.Mass), toDouble(shamir.a5), shamir.N5),
            std::tuple(1.25, 0.5, 2.0, 8));
  const auto zolotarev =
      recordOf<UnprecZoloNEFFermActArrayParams>("<N5>4</N5><b5>2</b5><c5>1</c5><ApproximationType>ZOLOTAREV</"
                                                "ApproximationType><ApproxMin>1</ApproxMin><ApproxMax>4</ApproxMax>");
  EXPECT_EQ(std::pair(zolotarev.N5, zolotarev.epsilon()), std::pair(4, 0.25));
  // N5 is not given but follows from the three coefs.
  EXPECT_EQ(recordOf<EvenOddPrecKNOFermActArrayParams>("<a5>1</a5><coefs>1 2 3</coefs>").N5, 3);
  EXPECT_EQ(
      recordOf<UnprecDWFTransfFermActParams>("<b5>2</b5><c5>1</c5><RsdCG>1</RsdCG><MaxCG>7</MaxCG>").invParam.MaxCG, 7);
}

TEST_F(Wall, PauliVillarsIsTheOperatorOfMassOne)
{
  const Field5 psi = randomField(3);
  const Handle whole(wallAction("UNPRECONDITIONED_NEF")->linOpPV(state)), evenOdd(wallAction("NEF")->linOpPV(state));
  const UnprecNEFDWLinOpArray expected(state, M5, ramp(3, 1.5, 0), ramp(3, 0.4, 0), 1, 3);
  EXPECT_EQ(distance(applied(*whole, psi), applied(expected, psi)), 0);
  EXPECT_EQ(
      distance(applied(*evenOdd, psi), applied(EvenOddPrecNEFDWLinOpArray(state, M5, 1.5, 0.4, 1, 3), psi), rb[1]), 0);
}

TEST_F(Wall, ShiftedSolvesOfNothing)
{
  Field5 chi(3);
  chi = zero;
  multi1d<Field5> psi(2);
  // Both solutions start as random fields, so they have to be set to zero, not just left alone,
  // although no iteration is counted.
  psi = randomField(3);
  EXPECT_EQ((*Handle(wallAction("DWF")->mInvMdagM(state, inverter(0))))(psi, realArray({0.1, 2}), chi).n_count, 0);
  for (const Field5& solution : psi) EXPECT_EQ(toDouble(norm2(solution, rb[1])), 0);
}

TEST_F(Wall, HermitianFormIsHermitian)
{
  const Handle H(wallAction("UNPRECONDITIONED_DWF")->hermitianLinOp(state));
  EXPECT_LT(adjointError(*H, randomField(3), randomField(3)), 1e-11);
}

TEST_F(Wall, TransferKernel)
{
  const auto S = action<WilsonTypeFermActFactory>(
      "UNPRECONDITIONED_DWFTRANSF", "<Mass>-0.8</Mass><b5>1.5</b5><c5>0.4</c5><RsdCG>1e-13</RsdCG><MaxCG>500</MaxCG>");
  const Handle M(S->linOp(state));
  const LatticeFermion psi = randomFermion(), D_Wpsi = applied(UnprecWilsonLinOp(state, -0.8), psi);
  // The kernel is (b5 + c5) D_W / (2 + (b5 - c5) D_W), with 1.5 + 0.4 = 1.9 and 1.5 - 0.4 = 1.1.
  // Putting the denominator into the argument leaves 1.9 D_W psi to compare with, without an
  // inversion in the test.
  EXPECT_LT(distance(applied(*M, LatticeFermion(2.0 * psi + 1.1 * D_Wpsi)), LatticeFermion(1.9 * D_Wpsi)), 1e-11);
  EXPECT_LT(adjointError(*M, randomFermion(), psi), 1e-9);
  EXPECT_LT(adjointError(*Handle(S->hermitianLinOp(state)), randomFermion(), psi), 1e-9);

  SysSolverCGParams cg;
  cg.RsdCG = 1e-13;
  cg.MaxCG = 500;
  UnprecDWFTransfMdagMLinOp MdagM;
  MdagM.create(state, -0.8, 1.5, 0.4, cg);
  EXPECT_LT(distance(applied(MdagM, psi), applied(*M, applied(*M, psi), MINUS)), 1e-11);
}

FATAL_TEST(Wall, InnerSolveHasToConverge, "no convergence in the inverter")
{
  const State state = smallState();
  applied(*Handle(wallAction("DWF")->DeltaLs(state, inverter(2))), randomFermion());
}
FATAL_TEST(Wall, InnerSolveWithoutIterations, "no convergence in the inverter")
{
  const State state = smallState();
  // With a limit of -1 no step can be taken, and this too has to end in the error.
  applied(*Handle(wallAction("DWF")->linOp4D(state, 0.5, inverter(-1))), randomFermion());
}
FATAL_TEST(Wall, CurrentNeedsADirection, "j_decay")
{
  const State state = smallState();
  LatticePropagator q, source = zero;
  XMLBufferWriter xml;
  int iterations;
  // Directions run from 0 to 3, so 4 is the first one out of range.
  wallAction("DWF")->quarkProp(q, xml, source, 0, 4, state, inverter(), QUARK_SPIN_TYPE_FULL, true, iterations);
}
FATAL_TEST(Wall, ShamirHasNoDminus, "Dminus not implemented")
{
  const State state = smallState();
  LatticeFermion chi;
  wallAction("DWF").cast<EvenOddPrecDWFermActBaseArray>()->Dminus(chi, randomFermion(), state, PLUS, 0);
}
FATAL_TEST(Wall, CoefficientsHaveToMatchTheSlices, "b5 array size and N5 are inconsistent")
{
  // c5 has the right length of 4, so the message can only be about b5.
  EvenOddPrecGenNEFDWLinOpArray(smallState(), M5, m_q, ramp(5, 1, 0), ramp(4, 0, 0), 4);
}
FATAL_TEST(Wall, ShiftedSolveHasToConverge, "too many CG iterationns: 2")
{
  const State state = smallState();
  multi1d<Field5> psi;
  (*Handle(wallAction("DWF")->mInvMdagM(state, inverter(2))))(psi, realArray({0.1, 2}), randomField(3));
}
FATAL_TEST(Wall, EvenOddHasNoHermitianForm, "EvenOddPrecDWFermActBaseArray::hermitianLinOp not implemented")
{
  const State state = smallState();
  wallAction("DWF")->hermitianLinOp(state);
}
FATAL_TEST(Wall, NEFHasNoHermitianForm, "UnprecDWFermActBaseArray::gamma5HermLinOp not implemented")
{
  const State state = smallState();
  wallAction("UNPRECONDITIONED_NEF")->hermitianLinOp(state);
}
FATAL_TEST(Wall, EvenOddNEFHasNoForce, "EvenOdd: not implemented")
{
  askForForce(EvenOddPrecOvDWLinOpArray(smallState(), M5, m_q, 2));
}
FATAL_TEST(Wall, OverlapKernelHasNoForce, "deriv: not implemented")
{
  askForForce(UnprecOvDWLinOpArray(smallState(), M5, m_q, 2));
}
FATAL_TEST(Wall, ChiralShiftNeedsASign, "invalid option")
{
  Field5 chi;
  // 0 is neither PLUS nor MINUS. The fields can stay empty, since the sign is what gets refused.
  DwfFld(chi, {}, PlusMinus(0));
}
FATAL_TEST(Wall, OperatorNeedsASign, "unknown case")
{
  const State state = smallState();
  applied(UnprecOvDWLinOpArray(state, M5, m_q, 2), randomField(2), PlusMinus(0));
}
FATAL_TEST(Wall, FourDimensionalOperatorNeedsASign, "dwf4d: unknown isign")
{
  const State state = smallState();
  applied(*Handle(wallAction("DWF")->linOp4D(state, 0.5, inverter())), randomFermion(), PlusMinus(0));
}
FATAL_TEST(Wall, TooFewSlices, "A field of 2 slices for an operator of 3")
{
  const State state = smallState();
  // The number of slices has to be compared before they are read: the third would lie past the end
  // of the field.
  applied(UnprecOvDWLinOpArray(state, M5, m_q, 3), randomField(2));
}
} // namespace
