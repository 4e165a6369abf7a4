// The overlap operators and their solvers, by the identities that chiral symmetry gives them.
#include "test_wilson.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/fermacts/ovlap_partfrac4d_fermact_w.h"
#include "actions/ferm/fermacts/wilson_fermact.h"
#include "actions/ferm/linop/lovlap.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "io/state_info_io.h"
#include "meas/eig/eig_spec.h"
#include "named_objmap.h"
#include "util/ferm/eigeninfo.h"

namespace {
using Operator = LinearOperator<LatticeFermion>;
// kernelMass must equal the Mass of AuxFermAct in the text below, since the low modes and the
// operators made by hand use it in place of the action's own kernel.
constexpr double kernelMass = -1.4, mass = 0.2;

// Reads a complete record and then replaces the mass and the inner solver. The text has to stay
// complete because the tests start from it and change single fields.
OvlapPartFrac4DFermActParams parameters(double m, OverlapInnerSolverType solver = OVERLAP_INNER_CG_SINGLE_PASS)
{
  XMLReader xml =
      document("<F><Mass>0</Mass><RatPolyDeg>29</RatPolyDeg><RatPolyDegPrecond>8</RatPolyDegPrecond>"
               "<ApproxMin>0.1</ApproxMin><ApproxMax>6.7</ApproxMax><IsChiral>true</IsChiral>"
               "<InnerSolve><RsdCG>1e-11</RsdCG><MaxCG>1000</MaxCG></InnerSolve><AuxFermAct><FermAct>"
               "UNPRECONDITIONED_WILSON</FermAct><Mass>-1.4</Mass><boundary>1 1 1 1</boundary></AuxFermAct></F>");
  OvlapPartFrac4DFermActParams p;
  read(xml, "/F", p);
  p.Mass = m;
  p.SolverType = solver;
  return p;
}

GroupXML_t inverter(const std::string& RsdCG)
{
  return {"<I><RsdCG>" + RsdCG + "</RsdCG><MaxCG>500</MaxCG></I>", "CG_INVERTER", "/I"};
}

// Takes ownership of the operator and deletes it on return, so every call needs a new one.
LatticeFermion applied(const Operator* made, const LatticeFermion& psi, PlusMinus isign = PLUS)
{
  LatticeFermion chi;
  (*Handle(made))(chi, psi, isign);
  return chi;
}

// The distance is relative to b, which must not vanish. Tests with a zero result therefore look at
// norm2 instead.
double distance(const LatticeFermion& a, const LatticeFermion& b)
{
  return std::sqrt(toDouble(norm2(a - b) / norm2(b)));
}

class Overlap : public testing::Test
{
protected:
  Overlap()
  {
    WilsonTypeFermActsEnv::registerAll();
    // The fixed seed gives every test the same links and psi, whichever tests ran before.
    RNG::setrn(3);
    for (LatticeColorMatrix& link : u) {
      // Each link is the exponential of a random algebra element. expm12 is a truncated series, so
      // reunit is needed to bring the result back to a unitary matrix.
      link = randomAlgebra(0.25);
      expm12(link);
      reunit(link);
    }
    gaussian(psi);
  }
  // Runs once before the first fixture is made, since u and psi need a lattice to live on.
  static void SetUpTestSuite() { setLattice(4, 2, 2, 4); }

  OvlapPartFrac4DFermAct action(const OvlapPartFrac4DFermActParams& p) const
  {
    return {stateOf(u, -1)->getFermBC(), p};
  }
  // The text names the stored low modes, or is empty for none. The state is made by a massless
  // action yet serves actions of other masses.
  State state(const std::string& info = "") const
  {
    return createState(action(parameters(0)), u, "<StateInfo>" + info + "</StateInfo>");
  }

  // Finds the N lowest modes of the squared kernel and stores them under id, where a state can
  // look them up. The map outlives the test, so each test takes an id of its own. The reference
  // leads to the stored object itself, so a change through it is seen by states made later.
  EigenInfo& storeLowModes(const std::string& id, int N) const
  {
    TheNamedObjMap::Instance().create<EigenInfo>(id);
    EigenInfo& modes = TheNamedObjMap::Instance().getData<EigenInfo>(id);
    modes = {multi1d<Real>(N), multi1d<LatticeFermion>(N)};
    // The search needs nonzero vectors to start from.
    for (LatticeFermion& v : modes.eigenvectors) gaussian(v);
    const Handle<Operator> M(new UnprecWilsonLinOp(stateOf(u, -1), kernelMass));
    XMLBufferWriter log;
    multi1d<bool> valid;
    int n, n_valid;
    EigSpecRitzCG(MdagMLinOp<LatticeFermion>(M), modes.eigenvalues, modes.eigenvectors, N, 10, 0, 9999, 0, 1e-12, 0,
                  true, n, log);
    // The search gives eigenvalues of M^dagger M, which have lost their sign. This turns them and
    // the vectors into those of the hermitian gamma5 M, whose signs the overlap operator needs.
    fixMMev2Mev(lgherm<LatticeFermion>(M), modes.eigenvalues, modes.eigenvectors, N, 0, 1e-12, 0, valid, n_valid, n);
    return modes;
  }

  GaugeField u = GaugeField(Nd);
  LatticeFermion psi;
};
} // namespace

TEST_F(Overlap, EveryOperatorOfEitherSolverWithOrWithoutLowModes)
{
  storeLowModes("modes", 4);
  // The single pass without low modes sets the standard for the other three combinations.
  const LatticeFermion reference = applied(action(parameters(mass)).linOp(state()), psi), w = randomFermion();
  for (const auto solver : {OVERLAP_INNER_CG_SINGLE_PASS, OVERLAP_INNER_CG_DOUBLE_PASS})
    for (const std::string info : {"", "<eigen_info_id>modes</eigen_info_id>"}) {
      SCOPED_TRACE(info + std::to_string(solver));
      const auto S = action(parameters(mass, solver));
      const State U = state(info);
      const auto D = [&](const LatticeFermion& x, PlusMinus isign = PLUS) { return applied(S.linOp(U), x, isign); };
      // The chiral identities below hold at mass zero, hence a second operator beside the massive
      // D.
      const auto D0 = [&](const LatticeFermion& x) { return applied(S.unprecLinOp(U, 0), x); };
      EXPECT_LT(distance(D(psi), reference), 1e-9);
      // The adjoint is checked through (w, D psi) = (D^dagger w, psi), with reference standing for
      // D psi.
      EXPECT_NEAR(toDouble(innerProductReal(w, reference)), toDouble(innerProductReal(D(w, MINUS), psi)), 1e-8);

      // Ginsparg and Wilson: gamma5 D + D gamma5 = 2 D gamma5 D
      EXPECT_LT(distance(Gamma(15) * D0(psi) + D0(Gamma(15) * psi), 2 * D0(Gamma(15) * D0(psi))), 1e-9);
      // DeltaLs measures how far the sign function is from squaring to one, so it should give
      // almost nothing. Adding psi avoids a distance relative to zero.
      EXPECT_LT(distance(psi + applied(S.DeltaLs(U), psi), psi), 1e-9);
      // At mass zero D = (1 + gamma5 eps) / 2, so gamma5 eps psi = 2 D psi - psi.
      EXPECT_LT(distance(applied(S.lgamma5epsH(U), psi), 2 * D0(psi) - psi), 1e-9);
      // gamma5 eps is unitary, so its adjoint takes that vector back to psi.
      EXPECT_LT(distance(applied(S.lgamma5epsH(U), 2 * D0(psi) - psi, MINUS), psi), 1e-9);

      // D^dagger D keeps chirality, which the operator can exploit when it is told of one. The
      // three fields cover plus, minus and none.
      for (const LatticeFermion& x :
           {LatticeFermion(chiralProjectPlus(psi)), LatticeFermion(chiralProjectMinus(psi)), psi})
        EXPECT_LT(distance(applied(S.lMdagM(U, isChiralVector(x)), x), D(D(x), MINUS)), 1e-9);

      // Degree 8 has to be visibly worse than degree 29 but still close. The lower bound catches a
      // preconditioner that uses the full degree.
      const double crude = distance(applied(S.linOpPrecondition(U), psi), reference);
      EXPECT_TRUE(1e-4 < crude && crude < 1e-2) << crude;
      EXPECT_EQ(toDouble(norm2(D(zero))), 0);
    }
}

namespace {
// The numbers of 2 x / (1 + x^2), with a pole and a mode more than are counted.
template <class LinOp>
LinOp ofNumbers(State U, int numPoles, int numEig, const multi1d<LatticeFermion>& modes, auto... more)
{
  WilsonFermActParams kernel;
  kernel.Mass = kernelMass;
  const UnprecWilsonFermAct S({}, kernel);
  // Takes one mass or none, because the constructors differ in that argument alone. The second
  // pole (7, 0.5) and the second mode are decoys: with numPoles and numEig of 1 they must have no
  // effect.
  const auto make = [&](auto... mass) {
    return LinOp(S, U, mass..., numPoles, 0.0, realArray({2, 7}), realArray({1, 0.5}), numEig, realArray({-1, 1}),
                 modes, 1000, 1e-11, 10, more...);
  };
  // The massive operators derive from OverlapLinOp and take the mass; those of gamma5 eps have
  // none.
  if constexpr (std::is_base_of_v<OverlapLinOp, LinOp>)
    return make(mass);
  else
    return make();
}
} // namespace

TEST_F(Overlap, OperatorsFromTheirNumbersAreThoseOfTheAction)
{
  EigenInfo& modes = storeLowModes("one", 1);
  modes.eigenvalues[0] = -1; // the sign that ofNumbers gives it
  multi1d<LatticeFermion> two(2);
  two[0] = modes.eigenvectors[0];
  // The surplus mode is the very field the operators act on. Counting it by mistake would project
  // psi away and change the result completely.
  two[1] = psi;
  auto p = parameters(mass);
  // Degree 2 of the tanh form is tanh(2 artanh x) = 2 x / (1 + x^2), the single pole that
  // ofNumbers spells out.
  p.RatPolyDeg = 2;
  p.ApproximationType = COEFF_TYPE_TANH_UNSCALED;
  const auto S = action(p);
  const State U = state("<eigen_info_id>one</eigen_info_id>");
  const auto expectSame = [&](const Operator& A, const Operator* made) {
    LatticeFermion chi;
    A(chi, psi, MINUS);
    EXPECT_LT(distance(chi, applied(made, psi, MINUS)), 1e-9);
  };
  expectSame(ofNumbers<lovlapms>(U, 1, 1, two), S.linOp(U));
  expectSame(ofNumbers<lovlap_double_pass>(U, 1, 1, two), S.linOp(U));
  expectSame(ofNumbers<lg5eps>(U, 1, 1, two), S.lgamma5epsH(U));
  expectSame(ofNumbers<lg5eps_double_pass>(U, 1, 1, two), S.lgamma5epsH(U));
  // psi has no definite chirality, but both sides are told the same one and so make the same
  // assumption.
  expectSame(ofNumbers<lovddag>(U, 1, 1, two, CH_PLUS), S.lMdagM(U, CH_PLUS));
  expectSame(ofNumbers<lovddag_double_pass>(U, 1, 1, two, CH_MINUS), S.lMdagM(U, CH_MINUS));
  LatticeFermion chi;
  EXPECT_THROW(ofNumbers<lovddag>(U, 1, 1, two, CH_NONE)(chi, psi, PLUS), std::string);
}

// Each case passes CH_NONE, so the first two texts also show that the counts are checked before
// the chirality. The array holds one mode, which makes numEig = 2 too many.
#define NUMBERS_REFUSED(name, numPoles, numEig, text)                                                                  \
  FATAL_TEST(OverlapNumbers, name, text)                                                                               \
  {                                                                                                                    \
    setLattice(4, 2, 2, 4);                                                                                            \
    const multi1d<LatticeFermion> modes(1);                                                                            \
    LatticeFermion chi;                                                                                                \
    ofNumbers<lovddag>(stateOf(randomGauge()), numPoles, numEig, modes, CH_NONE)(chi, randomFermion(), PLUS);          \
  }
NUMBERS_REFUSED(NoPole, 0, 0, "numPoles = 0")
NUMBERS_REFUSED(ModesBeyondTheArray, 1, 2, "numEig = 2")
NUMBERS_REFUSED(NoChirality, 1, 0, "unsupported chirality")

FATAL_TEST(OverlapNumbers, ParametersThatWereNotRead, "RatPolyDeg must be at least 2")
{
  setLattice(4, 2, 2, 4);
  auto p = parameters(0);
  // Undoes the 29 that was read; the constructor has to refuse the degree before any operator is
  // made.
  p.RatPolyDeg = 0;
  OvlapPartFrac4DFermAct(stateOf(randomGauge())->getFermBC(), p);
}

// An action whose main degree is lowered to 8 must give the operators that the other one offers as
// preconditioners.
TEST_F(Overlap, PreconditionersAreTheOperatorsOfTheirDegree)
{
  OvlapPartFrac4DFermActParams lower = parameters(mass);
  lower.RatPolyDeg = lower.RatPolyDegPrecond;
  const OvlapPartFrac4DFermAct S = action(parameters(mass)), crude = action(lower);
  const State s(S.createState(u));
  const LatticeFermion plus = chiralProjectPlus(psi);

  EXPECT_LT(distance(applied(S.lgamma5epsHPrecondition(s), psi), applied(crude.lgamma5epsH(s), psi)), 1e-10);
  // Without this the comparison above would also pass if the degree made no difference.
  EXPECT_GT(distance(applied(S.lgamma5epsHPrecondition(s), psi), applied(S.lgamma5epsH(s), psi)), 1e-5);
  EXPECT_LT(distance(applied(S.lMdagMPrecondition(s), psi), applied(crude.lMdagM(s), psi)), 1e-10);
  EXPECT_LT(distance(applied(S.lMdagMPrecondition(s, CH_PLUS), plus), applied(crude.lMdagM(s, CH_PLUS), plus)), 1e-10);
  EXPECT_LT(distance(applied(crude.hermitianLinOp(s), psi), Gamma(15) * applied(crude.linOp(s), psi)), 1e-10);
}

// Degree 2 is a poor approximation of the sign, but a stored mode is treated apart from it. If H v
// = lambda v, gamma5 eps v must be gamma5 v times the sign of lambda, so that -0.3 counts as -1.
TEST_F(Overlap, LowModesAreExactWhateverTheApproximation)
{
  const EigenInfo& modes = storeLowModes("exact", 2);
  auto p = parameters(mass);
  p.RatPolyDeg = 2;
  for (int i = 0; i < 2; ++i) {
    const LatticeFermion& v = modes.eigenvectors[i];
    const LatticeFermion g5eps = applied(action(p).lgamma5epsH(state("<eigen_info_id>exact</eigen_info_id>")), v);
    EXPECT_LT(distance(g5eps, std::copysign(1.0, toDouble(modes.eigenvalues[i])) * (Gamma(15) * v)), 1e-12);
  }
}

TEST_F(Overlap, AFieldThatIsAllLowModeKeepsItsMassTerm)
{
  LatticeFermion v = zero; // its projection is exactly zero
  // A single 1 at the origin gives v the norm one without rounding, so subtracting its projection
  // leaves exact zeros. The component has plus chirality, as the last check requires.
  Layout::forEachSite([&](int i, const Coords& x) { numbersOf(v.elem(i))[0] = x == Coords{0, 0, 0, 0}; });
  TheNamedObjMap::Instance().create<EigenInfo>("point");
  EigenInfo& modes = TheNamedObjMap::Instance().getData<EigenInfo>("point");
  // v is merely declared to be a mode; no eigenvalue equation has to hold for this test.
  modes = {realArray({-0.1}), multi1d<LatticeFermion>(1)};
  modes.eigenvectors = v;
  const State U = state("<eigen_info_id>point</eigen_info_id>");
  // With eps = -1 and gamma5 v = v, D v = (1 + 0.2) / 2 v - (1 - 0.2) / 2 v = 0.2 v. The inner
  // solve has nothing to do here, yet the mass term must still be added.
  EXPECT_LT(distance(applied(action(parameters(mass)).linOp(U), v), mass * v), 1e-14);
  EXPECT_LT(distance(applied(action(parameters(mass)).lMdagM(U, CH_PLUS), v), mass * mass * v), 1e-14);
}

// Far from convergence the sum still has to be that of the iterations made, wherever they end among the kept residuals.
TEST_F(Overlap, OnePassTakesAnIterationMoreThanTwo)
{
  for (int MaxCG : {-1, 0, 6, 7, 8, 15, 20}) {
    auto single = parameters(mass), twice = parameters(mass, OVERLAP_INNER_CG_DOUBLE_PASS);
    single.MaxCG = MaxCG;
    twice.MaxCG = MaxCG + 1;
    // A target of zero is not reached, so the limits alone end both solvers. A limit of 6 for one
    // pass then matches 7 for two.
    single.RsdCG = twice.RsdCG = 0;
    EXPECT_LT(distance(applied(action(single).linOp(state()), psi), applied(action(twice).linOp(state()), psi)), 1e-13)
        << MaxCG;
  }
}

TEST_F(Overlap, SolutionsOfOneMassAndOfSeveral)
{
  const multi1d<Real> masses = realArray({0.5, 0.1});
  const State U = state();
  for (const LatticeFermion& chi : {LatticeFermion(chiralProjectMinus(psi)), psi}) {
    // Code 3 stores two solutions for each mass: first those of D for all masses, then those of
    // its adjoint. Hence four entries for two masses, with the adjoint of mass i at 2 + i.
    multi1d<LatticeFermion> both(4), adjoint(2), normal(2);
    int n_count;
    // The solver for several masses belongs to the massless action and takes its masses from the
    // list, with one target for each.
    const auto massless = action(parameters(0));
    massless.multiQprop(both, masses, U, chi, inverter("1e-9 1e-9"), 3, n_count);
    massless.multiQprop(adjoint, masses, U, chi, inverter("1e-9 1e-9"), 2, n_count);
    massless.multiQprop(normal, masses, U, chi, inverter("1e-9 1e-9"), 4, n_count);
    for (int i = 0; i < 2; ++i) {
      const double m = toDouble(masses[i]);
      const auto S = action(parameters(m));
      LatticeFermion column = zero;
      EXPECT_LT(toDouble((*Handle(S.qprop(U, inverter("1e-9"))))(column, chi).resid), 1e-6);
      // The propagator has its contact term removed: column = (D^-1 chi - chi) / (1 - m). Undoing
      // this before D is applied gives back chi; for m = 0.5 the factor is 0.5.
      EXPECT_LT(distance(applied(S.linOp(U), (1 - m) * column + chi), chi), 1e-7);
      EXPECT_LT(distance(both[i], column), 1e-7);
      EXPECT_LT(distance(applied(S.linOp(U), (1 - m) * both[2 + i] + chi, MINUS), chi), 1e-7);
      // Asking for the adjoint alone must follow the same arithmetic as asking for both, hence the
      // comparison of bits.
      EXPECT_TRUE(sameBits(adjoint[i], both[2 + i]));
      // The solutions of D^dagger D have no contact term removed.
      EXPECT_LT(distance(applied(S.lMdagM(U), normal[i]), chi), 1e-7);
    }
  }
}

// A zero source has no norm to divide by and no chirality of its own. Both settings of IsChiral
// must return zero, from the solver for several masses as well as from qprop.
TEST_F(Overlap, AnEmptyColumnStaysEmpty)
{
  const LatticeFermion chi = zero;
  for (const bool IsChiral : {false, true}) {
    auto p = parameters(0);
    p.IsChiral = IsChiral;
    multi1d<LatticeFermion> columns(2);
    columns = zero;
    int n_count;
    action(p).multiQprop(columns, realArray({0.5, 0.1}), state(), chi, inverter("1e-9 1e-9"), 1, n_count);
    EXPECT_EQ(toDouble(norm2(columns)), 0);
    (*Handle(action(p).qprop(state(), inverter("1e-9"))))(columns[0], chi);
    EXPECT_EQ(toDouble(norm2(columns[0])), 0);
  }
}

// A propagator has room for one solution per spin and colour, so code 3, which makes two for each
// mass, is refused here. multiQprop takes it with a longer array.
FATAL_TEST(OverlapMasses, OnePropagatorHoldsOneSolution, "n_soln 3 needs two propagators a mass")
{
  setLattice(4, 2, 2, 4);
  WilsonTypeFermActsEnv::registerAll();
  const GaugeField u = randomGauge();
  const OvlapPartFrac4DFermAct S(stateOf(u)->getFermBC(), parameters(0));
  multi1d<LatticePropagator> q;
  XMLBufferWriter log;
  int n_count;
  S.multiQuarkProp(q, log, LatticePropagator(zero), State(S.createState(u)), realArray({0.1}), inverter("1e-9"), 3,
                   n_count);
}

// SolverType differs from the helper's default and ReorthFreq is absent from the text that
// parameters reads, so its 10 is a default that has to survive writing and reading.
TEST_F(Overlap, ParametersComeBackFromTheirEcho)
{
  XMLBufferWriter out;
  write(out, "F", parameters(mass, OVERLAP_INNER_CG_DOUBLE_PASS));
  XMLReader echo(out);
  const OvlapPartFrac4DFermActParams p(echo, "/F");
  EXPECT_EQ(p.SolverType, OVERLAP_INNER_CG_DOUBLE_PASS);
  EXPECT_EQ(p.RatPolyDegPrecond, 8);
  EXPECT_EQ(p.ReorthFreq, 10);
}
