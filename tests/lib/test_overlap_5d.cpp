// The five-dimensional overlap operators: formulas, twins, adjoints, forces, and what no input file reaches.
#include "test_slices.h"

#include "actions/ferm/fermacts/contfrac5d_fermact_array_w.h"
#include "actions/ferm/fermacts/ovext_fermact_array_w.h"
#include "actions/ferm/fermacts/unprec_ovlap_contfrac5d_fermact_array_w.h"
#include "actions/ferm/linop/wilson_linop.h"

namespace {
constexpr double b5 = 1.5, c5 = 0.4;

ContinuedFraction fraction(bool isLastZeroP)
{
  return {0.7, {0.9, 1.2, 0.5, 1.4}, {1.1, 0.8, 1.3, 0.6, isLastZeroP ? 0 : 0.3}, isLastZeroP};
}
KernelContinuedFraction onWilson(State state, const ContinuedFraction& cf, int modes = 0)
{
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
  void checkTwins(const Operator5& whole, const EvenOddPrecSliceLinOp& evenOdd) const
  {
    EXPECT_LT(adjointError(whole, other, psi), 1e-11);
    EXPECT_LT(adjointError(evenOdd, other, psi), 1e-11);
    checkLanes(evenOdd);
    for (const PlusMinus isign : bothSigns) {
      Field5 chi(5), back(5);
      evenOdd.unprecLinOp(chi, psi, isign);
      EXPECT_LT(distance(chi, applied(whole, psi, isign)), 1e-14);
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
    checkTwins(UnprecHTContFrac5DLinOpArray(state, m_q, M5, cf, b5, c5),
               EvenOddPrecHtContFrac5DLinOpArray(state, m_q, M5, cf, b5, c5));
  }
  const PartialFractions pf{0.2, realArray({0.5, 1.5}), realArray({0.1, 2})};
  checkTwins(UnprecOvExtLinOpArray(state, pf, realArray({2, 0.7}), M5, m_q, b5, c5),
             EvenOddPrecOvExtLinOpArray(state, pf, realArray({2, 0.7}), M5, m_q, b5, c5));
}

TEST_F(Overlap5D, PauliVillarsIsTheChainWithoutItsLastSlice)
{
  const auto parts = onWilson(state, fraction(false));
  Field5 cut = psi;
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
    for (const int s : {1, 3}) turned[s] = -1.0 * (Gamma(15) * psi[s]);
    for (const int s : {2, 3}) turned[s] *= -1.0;
    Field5 expected = applied(UnprecOvlapContFrac5DLinOpArray(parts), turned);
    for (const int s : {2, 3}) expected[s] *= -1.0;
    for (const int s : {0, 2, 4}) expected[s] = Gamma(15) * LatticeFermion(expected[s]);
    const UnprecOvlapContFrac5DNonHermOpArray M(parts);
    EXPECT_LT(distance(applied(M, psi), expected), 1e-14);
    EXPECT_LT(adjointError(M, other, psi), 1e-11);
  }
}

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
  EXPECT_EQ(WrenEvenOddPrecOvlapContFrac5DLinOpArray(state, m_q, M5, three).nFlops(), (4 * 1344 + 2 * 264 + 72) * h);
  EXPECT_EQ(EvenOddPrecOvlapContFrac5DPVLinOpArray(state, M5, three).nFlops(), (4 * 1344 + 2 * 144 + 72) * h);
}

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
  const auto check = [](auto rewrite, const std::string& elements) {
    const std::string text = rewrite(elements);
    EXPECT_TRUE(!Layout::primaryNode() || text == "<A>" + elements + "</A>") << text;
  };
  check(rewritten<EvenOddPrecOvlapContFrac5DFermActParams>, mass + height + degree + ends);
  check(rewritten<EvenOddPrecHtContFrac5DFermActParams>, mass + height + degree + kernel + ends);
  check(rewritten<UnprecHTContFrac5DFermActParams>, height + mass + degree + kernel + ends);
  check(rewritten<UnprecOvlapContFrac5DFermActParams>, "<AuxFermAct><x>1</x></AuxFermAct>" + mass + degree + ends);
}

KernelContinuedFraction withAMode()
{
  setLattice(2, 2, 4, 4);
  return onWilson(stateOf(randomGauge()), fraction(false), 1);
}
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
  GaugeField F;
  const UnprecOvlapContFrac5DLinOpArray M(withAMode());
  M.deriv(F, randomField(5), randomField(5), PLUS);
}
} // namespace
