// States made by name from XML: their links, what they share, and the forces they carry back.
#include "test_gauge.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "actions/ferm/fermstates/stout_fermstate.h"
#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "meas/glue/mesplq.h"
#include "meas/glue/polylp.h"
#include "support/fatal_cases.h"
#include "util/gauge/eesu3.h"

namespace {
// The fixture calls this once for its suite, and each REFUSED case in its own body. Creators are
// found by registered names, so registering has to come before the first read.
void prepare()
{
  setLattice(4, 4, 6, 8);
  CreateGaugeStateEnv::registerAll();
  CreateFermStateEnv::registerAll();
  StaggeredTypeFermBCEnv::registerAll();
  StaggeredCreateFermStateEnv::registerAll();
}

class States : public testing::Test
{
protected:
  static void SetUpTestSuite() { prepare(); }
  void SetUp() override { RNG::setrn(11); }
};

// Everything goes inside one root element whose path the reader gets, so content may hold several
// groups side by side or be empty, as in the last REFUSED case.
template <class Reader> auto creator(Reader reader, const std::string& content)
{
  std::istringstream text("<in>" + content + "</in>");
  XMLReader xml(text);
  return reader(xml, "/in");
}
Handle<CreateGaugeState<>> gaugeCreator(const std::string& content)
{
  return creator(CreateGaugeStateEnv::reader, content);
}
Handle<CreateFermState<LatticeFermion>> fermCreator(const std::string& content)
{
  return creator(CreateFermStateEnv::reader, content);
}
Handle<CreateFermState<LatticeStaggeredFermion>> staggeredCreator(const std::string& content)
{
  return creator(StaggeredCreateFermStateEnv::reader, content);
}

std::string group(const std::string& tag, const std::string& kind, const std::string& content)
{
  return "<" + tag + "><Name>" + kind + "</Name>" + content + "</" + tag + ">";
}
// The factors become complex numbers in order of direction: {1, 1, -1, 1} gives four elements, the
// third with re -1 and im 0.
std::string simpleGaugeBC(const std::array<int, Nd>& boundary)
{
  std::string list;
  for (int b : boundary) list += "<elem><re>" + std::to_string(b) + "</re><im>0</im></elem>";
  return group("GaugeBC", "SIMPLE_GAUGEBC", "<boundary>" + list + "</boundary>");
}

// With two steps the condition has to come through repeated smearing, not just a single one.
// orthog_dir 4 names none of the directions 0 to 3.
const std::string stout = "<rho>0.12</rho><n_smear>2</n_smear><orthog_dir>4</orthog_dir>";
// The phases are in units of pi and belong to the directions in phases_dir. Phase 1 gives exp(i
// pi) = -1 and phase 0 gives 1, so together with the boundary of direction 3 the loops get the
// factors {-1, 1, -1, -1}.
const std::string twisted = "<FermionBC><FermBC>TWISTED_FERMBC</FermBC><boundary>1 1 1 -1</boundary>"
                            "<phases_by_pi>1 0 1</phases_by_pi><phases_dir>0 1 2</phases_dir></FermionBC>";
const std::string trivialEnds = "<SchrPhiMult>1</SchrPhiMult><decay_dir>3</decay_dir><loop_extent>1</loop_extent>";

// Against the state without a boundary condition: loops that do not close around the lattice are the same, and those
// that do have each factor once, whatever the number of smearing steps.
TEST_F(States, BoundaryFactorsAppearOnce)
{
  using Make = Handle<CreateState<>> (*)(const std::string& condition);
  // make is called twice per case, with condition and with none. factors[mu] is the expected ratio
  // of the two Polyakov loops along mu.
  struct Case
  {
    Make make;
    std::string condition, none;
    std::array<double, Nd> factors;
  };
  // The lambdas capture nothing, so they convert to the function pointer Make; stout has namespace
  // scope. action and bareGauge pass a condition without a state group.
  const Make action = [](const std::string& c) -> Handle<CreateState<>> { return fermCreator(c); };
  const Make simpleFerm = [](const std::string& c) -> Handle<CreateState<>> {
    return fermCreator(group("FermState", "SIMPLE_FERM_STATE", c) + "<boundary>0 0 0 0</boundary>");
  };
  const Make stoutFerm = [](const std::string& c) -> Handle<CreateState<>> {
    return fermCreator(group("FermState", "STOUT_FERM_STATE", c + stout));
  };
  const Make slicFerm = [](const std::string& c) -> Handle<CreateState<>> {
    return fermCreator(group("FermState", "SLIC_FERM_STATE", c + stout));
  };
  const Make staggered = [](const std::string& c) -> Handle<CreateState<>> {
    return staggeredCreator(group("FermState", "SIMPLE_FERM_STATE", c));
  };
  const Make bareGauge = [](const std::string& c) -> Handle<CreateState<>> { return gaugeCreator(c); };
  const Make simpleGauge = [](const std::string& c) -> Handle<CreateState<>> {
    return gaugeCreator(group("GaugeState", "SIMPLE_GAUGE_STATE", c));
  };
  const Make stoutGauge = [](const std::string& c) -> Handle<CreateState<>> {
    return gaugeCreator(group("GaugeState", "STOUT_GAUGE_STATE", c + stout));
  };
  const std::string antiperiodic = "<boundary>1 1 1 -1</boundary>", periodic = "<boundary>1 1 1 1</boundary>";
  const std::string periodicGauge = group("GaugeBC", "PERIODIC_GAUGEBC", "");
  const Case cases[] = {
      {action, antiperiodic, periodic, {1, 1, 1, -1}},
      {simpleFerm, antiperiodic, periodic, {1, 1, 1, -1}},
      {stoutFerm, antiperiodic, periodic, {1, 1, 1, -1}},
      {slicFerm, antiperiodic, periodic, {1, 1, 1, -1}},
      {stoutFerm, twisted, periodic, {-1, 1, -1, -1}},
      {slicFerm, twisted, periodic, {-1, 1, -1, -1}},
      {staggered, "<boundary>-1 1 1 1</boundary>", periodic, {-1, 1, 1, 1}},
      {bareGauge, simpleGaugeBC({1, 1, -1, 1}), periodicGauge, {1, 1, -1, 1}},
      {simpleGauge, simpleGaugeBC({1, 1, -1, 1}), periodicGauge, {1, 1, -1, 1}},
      {stoutGauge, simpleGaugeBC({1, -1, 1, -1}), periodicGauge, {1, -1, 1, -1}},
  };
  const GaugeField u = randomGauge(), original = u;
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    // The creators are temporaries and gone after this line, so both states have to keep alive
    // whatever getLinks needs later.
    const Handle<ConnectState<>> state((*c.make(c.condition))(u)), free((*c.make(c.none))(u));
    multi1d<Complex> loop, freeLoop;
    polylp(state->getLinks(), loop);
    polylp(free->getLinks(), freeLoop);
    // A loop around the lattice picks up its factor once. If the second smearing step put a -1 on
    // again, the product would be +1 and the loop off by twice its size. The bound is on a squared
    // norm, so the loops agree to about 1e-13.
    for (int mu = 0; mu < Nd; ++mu)
      EXPECT_LT(toDouble(localNorm2(loop[mu] - c.factors[mu] * freeLoop[mu])), 1e-26) << mu;

    // The twist is spread over all links of a line, so only the trace of closed loops compares.
    multi2d<Real> plaquettes, freePlaquettes;
    Real link;
    MesPlq(state->getLinks(), plaquettes, link);
    MesPlq(free->getLinks(), freePlaquettes, link);
    // A factor on the links of one direction enters a plaquette once forward and once through the
    // adjoint, so it cancels. With nu below mu the loops visit each of the six planes once.
    for (int mu = 1; mu < Nd; ++mu)
      for (int nu = 0; nu < mu; ++nu)
        EXPECT_NEAR(toDouble(plaquettes[mu][nu]), toDouble(freePlaquettes[mu][nu]), 1e-14);
    for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(u[mu], original[mu]));
  }
}

TEST_F(States, FixedLinksStayFixedThroughSmearing)
{
  const std::string ends =
      "<FermionBC><FermBC>SCHROEDINGER_NONPERT_FERMBC</FermBC>" + trivialEnds + "<theta>0 0 0</theta></FermionBC>";
  const GaugeField u = randomGauge();
  const auto create = fermCreator(group("FermState", "STOUT_FERM_STATE", ends + stout));
  const Handle<FermState<LatticeFermion>> state((*create)(u));
  GaugeField again = state->getLinks();
  // modify writes the condition into a copy. Equal bits below mean that the links still had it
  // after two smearing steps.
  state->getBC().modify(again);
  for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(again[mu], state->getLinks()[mu]));
  // Links that came back just as they went in would not have been smeared at all.
  EXPECT_GT(maxDifference(state->getLinks()[0], u[0]), 0.1);
}

// The null groups go straight to the factories, not through the readers. Equal bits rule out both
// boundary factors and smearing.
TEST_F(States, DefaultGroupsLeaveTheLinksAsTheyAre)
{
  const GaugeField u = randomGauge();
  const GroupXML_t gauge = CreateGaugeStateEnv::nullXMLGroup(), ferm = CreateFermStateEnv::nullXMLGroup();
  const Handle<CreateGaugeState<>> createGauge(createFromGroup<CreateGaugeStateFactory>(gauge));
  const Handle<CreateFermState<LatticeFermion>> createFerm(
      createFromGroup<CreateFermStateFactory<LatticeFermion>>(ferm));
  const Handle<GaugeState<>> gaugeState((*createGauge)(u));
  const Handle<FermState<LatticeFermion>> fermState((*createFerm)(u));
  const Handle<CreateState<>> createStaggered(
      createFromGroup<CreateFermStateFactory<LatticeStaggeredFermion>>(StaggeredCreateFermStateEnv::nullXMLGroup()));
  const Handle<ConnectState<>> staggeredState((*createStaggered)(u));
  for (int mu = 0; mu < Nd; ++mu) {
    EXPECT_TRUE(sameBits(staggeredState->getLinks()[mu], u[mu]));
    EXPECT_TRUE(sameBits(gaugeState->getLinks()[mu], u[mu]));
    EXPECT_TRUE(sameBits(fermState->getLinks()[mu], u[mu]));
  }
  // An XML declaration may stand only at the very start of a document, so a group that brought its
  // own could not be nested.
  EXPECT_EQ(gauge.xml.find("<?xml"), std::string::npos); // they become part of other documents
  EXPECT_EQ(ferm.xml.find("<?xml"), std::string::npos);
}

TEST_F(States, StatesShareTheConditionOfTheirCreator)
{
  const GaugeField u = randomGauge();
  // Declared outside the block so that the states outlive their creator, which is destroyed at its
  // end.
  Handle<FermState<LatticeFermion>> first, second;
  {
    const auto create = fermCreator("<boundary>1 1 1 -1</boundary>");
    first = Handle<FermState<LatticeFermion>>((*create)(u));
    second = Handle<FermState<LatticeFermion>>((*create)(u));
    // Addresses are compared, not contents: state and creator must hold one and the same condition
    // object.
    EXPECT_EQ(&first->getBC(), &create->getBC());
    EXPECT_EQ(&*first->getFermBC(), &*create->getFermBC());
  }
  // The creator is gone by now, so the condition lives on through the states.
  EXPECT_EQ(&*first->getFermBC(), &*second->getFermBC());
  EXPECT_FALSE(first->getFermBC()->nontrivialP());

  const std::string fixed = group("GaugeBC", "SCHROEDINGER_TRIVIAL_GAUGEBC", trivialEnds);
  const Handle<CreateState<>> others[] = {
      gaugeCreator(fixed), gaugeCreator(group("GaugeState", "STOUT_GAUGE_STATE", fixed + stout)),
      fermCreator(group("FermState", "SLIC_FERM_STATE",
                        stout + "<FermionBC><FermBC>SCHROEDINGER_TRIVIAL_FERMBC</FermBC>" + trivialEnds +
                            "<theta>0 0 0</theta></FermionBC>"))};
  for (const auto& create : others) {
    const Handle<ConnectState<>> state((*create)(u));
    EXPECT_EQ(&state->getBC(), &create->getBC());
    EXPECT_TRUE(state->getBC().nontrivialP());
  }
}

// S = Re sum tr(M U') of the state's links U', along exp(eps A) u; deriv gives u times the derivative by u.
TEST_F(States, DerivCarriesForcesBackToTheGaugeField)
{
  GaugeField M(Nd), A(Nd);
  for (int mu = 0; mu < Nd; ++mu) {
    gaussian(M[mu]);
    A[mu] = randomAlgebra();
  }
  const GaugeField u = randomGauge();
  const std::string ends = trivialEnds + "<theta>0 0 0</theta>";
  const std::string functional = "<FermionBC><FermBC>SCHROEDINGER_NONPERT_FERMBC</FermBC>" + ends + "</FermionBC>";
  const Handle<CreateState<>> creators[] = {
      fermCreator("<boundary>1 1 1 1</boundary>"),
      fermCreator(group("FermState", "STOUT_FERM_STATE", "<boundary>1 1 1 -1</boundary>" + stout)),
      fermCreator(group("FermState", "STOUT_FERM_STATE", twisted + stout)),
      fermCreator(group("FermState", "STOUT_FERM_STATE", functional + stout)),
      gaugeCreator(group("GaugeState", "STOUT_GAUGE_STATE", group("GaugeBC", "PERIODIC_GAUGEBC", "") + stout)),
      gaugeCreator(group("GaugeState", "STOUT_GAUGE_STATE",
                         group("GaugeBC", "SCHROEDINGER_COUPLING_GAUGEBC", trivialEnds) + stout)),
  };
  for (const auto& create : creators) {
    // Builds the whole state anew from the moved links, so the boundary condition and the smearing
    // steps both enter the difference.
    const auto action = [&](double eps) {
      GaugeField v(Nd);
      for (int mu = 0; mu < Nd; ++mu) {
        LatticeColorMatrix e = Real(eps) * A[mu];
        eesu3(e);
        v[mu] = e * u[mu];
      }
      const Handle<ConnectState<>> state((*create)(v));
      double S = 0;
      for (int mu = 0; mu < Nd; ++mu) S += toDouble(sum(real(trace(M[mu] * state->getLinks()[mu]))));
      return S;
    };
    const double h = 1e-3;
    // The linear terms add up to 16h - 4h = 12h times the slope, and the cubic ones, 16h^3 on
    // either side, cancel. The error left is of order h^4, about 1e-12.
    const double difference = (8 * (action(h) - action(-h)) - (action(2 * h) - action(-2 * h))) / (12 * h);

    // M is the derivative of S by the state's links U'; deriv turns it in place into the force on
    // u.
    GaugeField F = M;
    Handle<ConnectState<>>((*create)(u))->deriv(F);
    double slope = 0;
    // The move is du = A u, so dS = Re tr(dS/du A u). With F = u dS/du the cyclic trace makes this
    // Re tr(F A), without a further factor u.
    for (int mu = 0; mu < Nd; ++mu) slope += toDouble(sum(real(trace(F[mu] * A[mu]))));
    EXPECT_NEAR(slope, difference, 1e-8 * std::fabs(difference)) << &create - creators;
  }
}

TEST_F(States, ForcesOfTheSLICStateAreByTheUnsmearedLinks)
{
  const GaugeField u = randomGauge(), F = randomGauge();
  const auto create = fermCreator(group("FermState", "SLIC_FERM_STATE", "<boundary>1 1 1 -1</boundary>" + stout));
  const auto state = Handle<FermState<LatticeFermion>>((*create)(u)).cast<SLICFermState<LatticeFermion>>();
  GaugeField G = F;
  state->deriv(G);
  for (int mu = 0; mu < Nd; ++mu) {
    EXPECT_TRUE(sameBits(state->getUnsmearedLinks()[mu], u[mu]));
    // The force is just multiplied by the thin link: deriv has no chain through the smearing steps
    // here, unlike that of the stout states above.
    EXPECT_LT(maxDifference(G[mu], LatticeColorMatrix(u[mu] * F[mu])), 1e-14);
  }
}

TEST_F(States, AForceOfAnotherSizeIsRefusedUntouched)
{
  const Handle<FermState<LatticeFermion>> state((*fermCreator("<boundary>1 1 1 1</boundary>"))(randomGauge()));
  // Three directions instead of Nd = 4. deriv has to check the size before it touches an element.
  GaugeField F(3);
  for (int mu = 0; mu < 3; ++mu) F[mu] = zero;
  EXPECT_THROW(state->deriv(F), std::string);
  EXPECT_EQ(toDouble(norm2(F[0])), 0);
}

// The statement has to end the program with the given text. It may contain commas as long as
// parentheses enclose them; otherwise the macro would take them as separators.
#define REFUSED(name, text, statement)                                                                                 \
  FATAL_TEST(States, name, text)                                                                                       \
  {                                                                                                                    \
    prepare();                                                                                                         \
    statement;                                                                                                         \
  }
// The first case leaves out rho. The next two give it, so that n_smear is what fails; 2147483647
// is the largest 32-bit int, and one more would overflow. The staggered reader refuses the bare
// boundary that the other fermion reader accepts, and empty content lacks the condition a gauge
// state needs.
REFUSED(SmearingWithoutWeight, "Failed to read stout action XML:",
        fermCreator(group("FermState", "STOUT_FERM_STATE", "<boundary>1 1 1 1</boundary><n_smear>1</n_smear>")))
REFUSED(NegativeSmearing, "n_smear should not be negative but is -1",
        fermCreator(group("FermState", "SLIC_FERM_STATE",
                          "<boundary>1 1 1 1</boundary><rho>0</rho><n_smear>-1</n_smear>")))
REFUSED(EndlessSmearing, "n_smear 2147483647 is too large",
        fermCreator(group("FermState", "STOUT_FERM_STATE",
                          "<boundary>1 1 1 1</boundary><rho>0</rho><n_smear>2147483647</n_smear>")))
REFUSED(StaggeredNeedsItsState, "Error: FermState group not found", staggeredCreator("<boundary>1 1 1 -1</boundary>"))
REFUSED(SimpleGaugeStateNeedsACondition, "Error: GaugeBC group not found", gaugeCreator(""))
} // namespace
