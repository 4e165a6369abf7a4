// The five-dimensional overlap operators: formulas, twins, adjoints, forces, and what no input file reaches.
#include "test_slices.h"

#include "actions/ferm/fermacts/contfrac5d_fermact_array_w.h"
#include "actions/ferm/fermacts/ovext_fermact_array_w.h"
#include "actions/ferm/fermacts/unprec_ovlap_contfrac5d_fermact_array_w.h"
#include "actions/ferm/linop/wilson_linop.h"

namespace {
using Reals = multi1d<Real>;
// overlapAction repeats both values in its XML, because operators built by hand from these
// constants are compared with those the factory makes. Change them together.
constexpr double b5 = 1.5, c5 = 0.4;

// Five beta, one for each slice, and four alpha, one for each pair of neighbouring slices, after
// the scale 0.7. The last beta is 0 or 0.3, so both kinds of last slice can be tried.
ContinuedFraction fraction(bool isLastZeroP)
{
  return {0.7, {0.9, 1.2, 0.5, 1.4}, {1.1, 0.8, 1.3, 0.6, isLastZeroP ? 0 : 0.3}, isLastZeroP};
}
// The vectors of the modes are random fields with the number -1.0 each, not eigenvectors of the
// kernel, which is enough for the tests that expect an abort.
KernelContinuedFraction onWilson(State state, const ContinuedFraction& cf, int modes = 0)
{
  // The overlap height enters the Wilson kernel as a negative mass. The even-odd twins take M5 and
  // the links instead, so both sides describe one kernel.
  const Handle<DiffLinearOperator<LatticeFermion>> M(new UnprecWilsonLinOp(state, -M5));
  return {M, state->getFermBC(), m_q, cf, randomField(modes), std::vector(modes, -1.0)};
}

class Overlap5D : public OnRandomLinks
{
protected:
  void SetUp() override
  {
    OnRandomLinks::SetUp();
    psi = randomField(5);
    other = randomField(5);
  }
  // Ties an even-odd operator to the plain one. Its unpreconditioned form must agree with the
  // plain operator on the whole lattice, for M and for its adjoint, and its even-even inverse must
  // undo the even-even block. Both must also satisfy <other, M psi> = <M^dagger other, psi>.
  void checkTwins(const Operator5& whole, const EvenOddPrecSliceLinOp& evenOdd) const
  {
    EXPECT_LT(adjointError(whole, other, psi), 1e-11);
    EXPECT_LT(adjointError(evenOdd, other, psi), 1e-11);
    checkLanes(evenOdd);
    for (const PlusMinus isign : bothSigns) {
      Field5 chi(5), back(5);
      evenOdd.unprecLinOp(chi, psi, isign);
      EXPECT_LT(distance(chi, applied(whole, psi, isign)), 1e-14);
      // The block and its inverse concern the even sites. chi may still hold the earlier result on
      // the odd ones, so back is compared on rb[0] alone.
      evenOdd.evenEvenLinOp(chi, psi, isign);
      evenOdd.evenEvenInvLinOp(back, chi, isign);
      EXPECT_LT(distance(back, psi, rb[0]), 1e-13);
    }
  }
  Field5 psi, other;
};

TEST_F(Overlap5D, EvenOddBlocksMakeUpTheWholeOperators)
{
  for (const bool isLastZeroP : {false, true}) {
    const ContinuedFraction cf = fraction(isLastZeroP);
    checkTwins(UnprecOvlapContFrac5DLinOpArray(onWilson(state, cf)),
               WrenEvenOddPrecOvlapContFrac5DLinOpArray(state, m_q, M5, cf));
    checkTwins(UnprecOvlapContFrac5DPVLinOpArray(onWilson(state, cf)),
               EvenOddPrecOvlapContFrac5DPVLinOpArray(state, M5, cf));
    Real scale;
    Reals alpha, beta;
    cf.copyTo(scale, alpha, beta);
    // This operator takes no scale, so its beta have to carry it: 1.1 becomes 0.77 with the scale
    // 0.7. The even-odd twin gets the scale inside cf.
    for (Real& b : beta) b *= scale;
    UnprecHTContFrac5DLinOpArray whole(M5, m_q, 5, alpha, beta, isLastZeroP);
    whole.init(stateOf(randomGauge()), 1, 0); // of which nothing stays
    whole.init(state, b5, c5);
    checkTwins(whole, EvenOddPrecHtContFrac5DLinOpArray(state, m_q, M5, cf, b5, c5));
  }
  // Two poles, each with an entry in all three arrays, go with 2 * 2 + 1 = 5 slices, the length of
  // psi.
  const Reals resP = realArray({0.5, 1.5}), rootQ = realArray({0.1, 2}), beta = realArray({2, 0.7});
  checkTwins(UnprecOvExtLinOpArray(state, 2, 0.2, resP, rootQ, beta, M5, m_q, b5, c5),
             EvenOddPrecOvExtLinOpArray(state, 2, 0.2, resP, rootQ, beta, M5, m_q, b5, c5));
}

TEST_F(Overlap5D, PauliVillarsIsTheChainWithoutItsLastSlice)
{
  const auto parts = onWilson(state, fraction(false));
  Field5 cut = psi;
  // Clearing slice 4 of the input takes its contribution out of slice 3. Slice 4 of the result
  // would still hold a term from slice 3, so psi[4] replaces it below: there the Pauli-Villars
  // operator is the identity.
  cut[4] = zero;
  Field5 expected = applied(UnprecOvlapContFrac5DLinOpArray(parts), cut);
  expected[4] = psi[4];
  EXPECT_LT(distance(applied(UnprecOvlapContFrac5DPVLinOpArray(parts), psi), expected), 1e-14);
}

// gamma5 on the even rows and -gamma5 on the odd columns, and a sign on slices 2 and 3, turn one into the other.
TEST_F(Overlap5D, NonHermitianFormIsTheHermitianOneTurned)
{
  for (const bool isLastZeroP : {false, true}) {
    const auto parts = onWilson(state, fraction(isLastZeroP));
    Field5 turned = psi;
    // After both loops slice 1 is -gamma5 psi[1], slice 2 is -psi[2] and slice 3 is +gamma5
    // psi[3], because its two signs cancel.
    for (const int s : {1, 3}) turned[s] = -1.0 * (Gamma(15) * psi[s]);
    for (const int s : {2, 3}) turned[s] *= -1.0;
    Field5 expected = applied(UnprecOvlapContFrac5DLinOpArray(parts), turned);
    for (const int s : {2, 3}) expected[s] *= -1.0;
    // The right side reads the slice that is being written, so it works on a copy.
    for (const int s : {0, 2, 4}) expected[s] = Gamma(15) * LatticeFermion(expected[s]);
    const UnprecOvlapContFrac5DNonHermOpArray M(parts);
    EXPECT_LT(distance(applied(M, psi), expected), 1e-14);
    EXPECT_LT(adjointError(M, other, psi), 1e-11);
  }
}

// The lambdas take the state as an argument so that the operator can be built on other links with
// the same coefficients. The operators of transferForm and OVEXT are absent because asking them
// for a force aborts, as the tests near the end expect.
TEST_F(Overlap5D, ForcesAreTheDerivatives)
{
  for (const bool isLastZeroP : {false, true}) {
    const ContinuedFraction cf = fraction(isLastZeroP);
    checkForce(u, 5, [&](State s) { return UnprecOvlapContFrac5DLinOpArray(onWilson(s, cf)); });
    checkForce(u, 5, [&](State s) { return UnprecOvlapContFrac5DPVLinOpArray(onWilson(s, cf)); });
    checkForce(u, 5, [&](State s) { return WrenEvenOddPrecOvlapContFrac5DLinOpArray(s, m_q, M5, cf); });
    checkForce(u, 5, [&](State s) { return EvenOddPrecOvlapContFrac5DPVLinOpArray(s, M5, cf); });
  }
}

TEST_F(Overlap5D, FlopCounts)
{
  const std::uint64_t h = Layout::sitesOnNode() / 2;
  const ContinuedFraction three{1, {1, 1}, {1, 1, 0}, true};
  EXPECT_EQ(EvenOddPrecHtContFrac5DLinOpArray(state, m_q, M5, three, 1, 0).nFlops(), 71808 / 8 * h);
  // Per checkerboard site this is 5376 + 528 + 72 = 5976. The Pauli-Villars count below differs in
  // the middle term alone, 288 in place of 528.
  EXPECT_EQ(WrenEvenOddPrecOvlapContFrac5DLinOpArray(state, m_q, M5, three).nFlops(), (4 * 1344 + 2 * 264 + 72) * h);
  EXPECT_EQ(EvenOddPrecOvlapContFrac5DPVLinOpArray(state, M5, three).nFlops(), (4 * 1344 + 2 * 144 + 72) * h);
  const Reals ones = realArray({1, 1});
  const EvenOddPrecOvExtLinOpArray extended(state, 2, 0.2, ones, ones, ones, M5, m_q, b5, c5);
  EXPECT_EQ(extended.evenEvenNFlops(), 504 * h);
  // Five slices give 2 * (7200 - 96) = 14208, and the other terms, among them the 504 of the
  // even-even block, bring it to 15576 per checkerboard site.
  EXPECT_EQ(extended.nFlops(), (2 * (1440 * 5 - 96) + 504 + 744 + 120) * h);
}

// Of degree 4, so with five slices.
auto overlapAction(const std::string& name)
{
  // One set of parameters serves several actions, so it holds elements that some of them do not
  // read, such as b5 and c5 for the Wilson forms. Mass, OverMass, b5 and c5 must agree with the
  // constants used by hand, and the auxiliary mass is minus OverMass, as in onWilson.
  return action<WilsonTypeFermAct5DFactory>(
      name, "<Mass>0.13</Mass><OverMass>1.7</OverMass><b5>1.5</b5><c5>0.4</c5><RatPolyDeg>4</RatPolyDeg>"
            "<ApproximationType>ZOLOTAREV</ApproximationType><ApproxMin>0.5</ApproxMin><ApproxMax>6</ApproxMax>"
            "<TuningStrategy><Name>OVEXT_NEUBERGER_STRATEGY</Name></TuningStrategy><AuxFermAct>"
            "<FermAct>UNPRECONDITIONED_WILSON</FermAct><Mass>-1.7</Mass><boundary>1 1 1 1</boundary></AuxFermAct>");
}
const std::string wilsonForm = "OVERLAP_CONTINUED_FRACTION_5D", transferForm = "HT_CONTINUED_FRACTION_5D",
                  unprec = "UNPRECONDITIONED_";

TEST_F(Overlap5D, ActionsGiveTheOperatorsOfTheirCoefficients)
{
  // Takes ownership of the pointer an action returns: the temporary Handle frees it at the end of
  // the statement. The comparison keeps to the operator's subset, since a preconditioned operator
  // need not set the other sites.
  const auto expectSame = [&](Operator5* made, const Operator5& expected) {
    EXPECT_LT(distance(applied(*Handle(made), psi), applied(expected, psi), expected.subset()), 1e-14);
  };
  Real scale;
  Reals alpha, beta;
  const auto wilson = overlapAction(wilsonForm).cast<EvenOddPrecOvlapContFrac5DFermActArray>();
  EXPECT_EQ(std::pair(wilson->size(), toDouble(wilson->getQuarkMass())), std::pair(5, m_q));
  wilson->init(scale, alpha, beta);
  expectSame(wilson->hermitianLinOp(state),
             WrenEvenOddPrecOvlapContFrac5DLinOpArray(state, m_q, M5, 5, scale, alpha, beta, true));
  expectSame(wilson->linOpPV(state),
             EvenOddPrecOvlapContFrac5DPVLinOpArray(state, m_q, M5, 5, scale, alpha, beta, true));

  const auto transfer = overlapAction(transferForm).cast<EvenOddPrecHtContFrac5DFermActArray>();
  transfer->init(scale, alpha, beta);
  expectSame(transfer->linOp(state),
             EvenOddPrecHtContFrac5DLinOpArray(state, m_q, M5, 5, scale, alpha, beta, b5, c5, true));
  const auto whole = overlapAction(unprec + transferForm);
  expectSame(whole->hermitianLinOp(state), *Handle(whole->linOp(state)));

  // This action needs the state that its own createState makes; StateOfAnotherKind shows the abort
  // on a plain one.
  const auto onKernel = overlapAction(unprec + wilsonForm).cast<UnprecOvlapContFrac5DFermActArray>();
  const State plain(onKernel->createState(u));
  // The coefficients come from the even-odd action, since equal approximation parameters must give
  // equal fractions in both.
  const auto parts = onWilson(plain, wilson->fraction());
  expectSame(onKernel->hermitianLinOp(plain), UnprecOvlapContFrac5DLinOpArray(parts));
  expectSame(onKernel->linOpPV(plain), UnprecOvlapContFrac5DPVLinOpArray(parts));
}

TEST_F(Overlap5D, LowModesSetTheIntervalAndTheSigns)
{
  const auto S = overlapAction(unprec + wilsonForm).cast<UnprecOvlapContFrac5DFermActArray>();
  XMLReader xml = document("<S><ApproxMin>0.25</ApproxMin><ApproxMax>4</ApproxMax></S>");
  OverlapStateInfo info;
  read(xml, "/S", info);
  const Handle withoutModes(S->createState(u, info));
  EXPECT_EQ(toDouble(withoutModes->getApproxMax()), 4);

  Real scale;
  Reals alpha, beta, signs;
  int modes;
  S->init(scale, alpha, beta, modes, signs, *withoutModes);
  // Without modes the scale is 1/6, from the action's ApproxMax of 6; the 4 that the state carries
  // does not enter.
  EXPECT_EQ(std::pair(toDouble(scale), modes), std::pair(1 / 6.0, 0));
  // With modes the upper end comes from the state, so 8 gives the scale 1/8. init also returns the
  // sign of each mode's eigenvalue: -0.1 becomes -1 and 0 stays 0. Random fields will do as
  // vectors because no operator is applied.
  S->init(scale, alpha, beta, modes, signs, *Handle(S->createState(u, realArray({0, -0.1, 0.2}), randomField(3), 8)));
  ASSERT_EQ(std::pair(toDouble(scale), modes), std::pair(1 / 8.0, 3));
  EXPECT_EQ(std::tuple(toDouble(signs[0]), toDouble(signs[1]), toDouble(signs[2])), std::tuple(0.0, -1.0, 1.0));
}

TEST_F(Overlap5D, StrategiesGiveTheirWeights)
{
  const auto weights = [](const AbsOvExtTuningStrategy& strategy) {
    // Seven entries to begin with, so that the size of 2 found below proves that the strategy
    // resizes the array to the number of poles.
    Reals beta(7);
    strategy(beta, 0, realArray({0.5, 0.25}), {}, 0.5);
    return std::tuple(beta.size(), toDouble(beta[0]), toDouble(beta[1]));
  };
  EXPECT_EQ(weights(OvExtConstantStrategy(2)), std::tuple(2, 2.0, 2.0));
  // Of 0.5 and 0.25 the smaller gets the larger weight, twice the other. The constant 2 gives
  // double the weights of the strategy below.
  EXPECT_EQ(weights(OvExtConstDivByResPStrategy(2)), std::tuple(2, 1.0, 2.0));
  EXPECT_EQ(weights(OvExtNeubergerStrategy()), std::tuple(2, 0.5, 1.0));
  EXPECT_EQ(UnprecOvExtFermActArray::getN5FromRatPolyDeg(6), 7);
}

// Reads the parameters, writes them and returns the text without white space, which removes the
// writer's layout. Blanks inside a value would vanish too, so the elements to be compared must not
// contain one.
template <class Params> std::string rewritten(const std::string& elements)
{
  XMLReader xml = document("<A>" + elements + "</A>");
  Params params;
  read(xml, "/A", params);
  XMLBufferWriter out;
  write(out, "A", params);
  std::string text = out.printCurrentContext();
  std::erase_if(text, [](char c) { return std::isspace(c); });
  return text;
}

TEST_F(Overlap5D, ParametersAreWrittenAsTheyAreRead)
{
  const std::string mass = "<Mass>0.5</Mass>", height = "<OverMass>1.5</OverMass>", kernel = "<b5>2</b5><c5>1</c5>",
                    degree = "<RatPolyDeg>4</RatPolyDeg><ApproximationType>ZOLOTAREV</ApproximationType>",
                    ends = "<ApproxMin>0.25</ApproxMin><ApproxMax>3</ApproxMax>";
  // The text is compared on the primary node alone. It is compared as one string, so each
  // concatenation below follows the order in which that class writes its elements.
  const auto check = [](auto rewrite, const std::string& elements) {
    const std::string text = rewrite(elements);
    EXPECT_TRUE(!Layout::primaryNode() || text == "<A>" + elements + "</A>") << text;
  };
  check(rewritten<EvenOddPrecOvlapContFrac5DFermActParams>, mass + height + degree + ends);
  check(rewritten<EvenOddPrecHtContFrac5DFermActParams>, mass + height + degree + kernel + ends);
  check(rewritten<UnprecHTContFrac5DFermActParams>, height + mass + degree + kernel + ends);
  check(rewritten<UnprecOvlapContFrac5DFermActParams>, "<AuxFermAct><x>1</x></AuxFermAct>" + mass + degree + ends);

  // These write the interval only where they read it, and the whole element of the strategy inside one of its name.
  const std::string strategy = "<TuningStrategy><Name>x</Name></TuningStrategy>",
                    tanh = "<RatPolyDeg>4</RatPolyDeg><ApproximationType>TANH_UNSCALED</ApproximationType>";
  for (const std::string& approximation : {degree + ends, tanh}) {
    const std::string numbers = height + kernel + mass + approximation;
    const std::string text = rewritten<UnprecOvExtFermActArrayParams>(numbers + strategy);
    EXPECT_TRUE(!Layout::primaryNode() ||
                text == "<A>" + numbers + "<TuningStrategy>" + strategy + "</TuningStrategy></A>")
        << text;
  }
}

KernelContinuedFraction withAMode() { return onWilson(smallState(), fraction(false), 1); }
FATAL_TEST(Overlap5D, PauliVillarsTakesNoModes, "project in contfrac5d PV not supported")
{
  const UnprecOvlapContFrac5DPVLinOpArray M(withAMode());
  applied(M, randomField(5));
}
FATAL_TEST(Overlap5D, NonHermitianFormTakesNoModes, "project in non-Hermitian contfrac5d not supported")
{
  const UnprecOvlapContFrac5DNonHermOpArray M(withAMode());
  applied(M, randomField(5));
}
FATAL_TEST(Overlap5D, ForceTakesNoModes, "contfrac5d deriv - projection not supported")
{
  askForForce(UnprecOvlapContFrac5DLinOpArray(withAMode()));
}

void forceOf(const std::string& name)
{
  const State state = smallState();
  askForForce(*Handle(overlapAction(name)->linOp(state)));
}
// The returned pointer is dropped because the call is expected to abort.
void hermitianFormOf(const std::string& name)
{
  const State state = smallState();
  overlapAction(name)->hermitianLinOp(state);
}
FATAL_TEST(Overlap5D, EvenOddTransferForce, "NOt yet implemented ") { forceOf(transferForm); }
FATAL_TEST(Overlap5D, TransferForce, "deriv: not implemented") { forceOf(unprec + transferForm); }
FATAL_TEST(Overlap5D, EvenOddExtendedForce, "Not yet implemented ") { forceOf("OVEXT"); }
FATAL_TEST(Overlap5D, ExtendedForce, "Not yet implemented ") { forceOf(unprec + "OVEXT"); }
FATAL_TEST(Overlap5D, HermitianTransferForm, "Hermitian version of this operator is not yet implemented")
{
  hermitianFormOf(transferForm);
}
FATAL_TEST(Overlap5D, HermitianEvenOddExtendedForm, "EvenOddPrecOvExtFermActArray::gamma5HermLinOp")
{
  hermitianFormOf("OVEXT");
}
FATAL_TEST(Overlap5D, HermitianExtendedForm, "UnprecOvExtFermActArray::gamma5HermLinOp")
{
  hermitianFormOf(unprec + "OVEXT");
}
FATAL_TEST(Overlap5D, StateOfAnotherKind, "::linOp(): Couldnt cast FermState<T,P,Q>  to OverlapFermState")
{
  hermitianFormOf(unprec + wilsonForm);
}
// Three slices need 3 - 1 = 2 alpha. The three beta are the right number, so the count of alpha is
// what is refused.
FATAL_TEST(Overlap5D, TooFewCouplings, "of 3 slices cannot have 1 alpha")
{
  UnprecHTContFrac5DLinOpArray(M5, m_q, 3, realArray({1}), realArray({1, 1, 1}), false);
}
FATAL_TEST(Overlap5D, TooFewPoles, "no coefficients for 2 poles")
{
  const Reals one = realArray({1});
  UnprecOvExtLinOpArray(smallState(), 2, 0, one, one, one, M5, m_q, b5, c5);
}
FATAL_TEST(Overlap5D, PauliVillarsForceTakesNoModes, "project in contfrac5d PV not supported")
{
  askForForce(UnprecOvlapContFrac5DPVLinOpArray(withAMode()));
}
} // namespace
