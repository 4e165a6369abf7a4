// Quark propagators of the Wilson actions, from the input's groups to the twelve columns.
#include "test_wilson.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/fermacts/wilson_fermact.h"
#include "util/ferm/transf.h"

namespace {
using Action = Handle<FermionAction<LatticeFermion>>;

// "FermAct" and its parameters, as the propagator measurements read them.
Action action(const std::string& name, const std::string& parameters = "<boundary>1 1 1 -1</boundary>")
{
  XMLReader xml =
      document("<FermionAction><FermAct>" + name + "</FermAct><Mass>0.5</Mass>" + parameters + "</FermionAction>");
  return Action(FermionActionFactory::Instance().createObject(name, xml, "/FermionAction"));
}

// The name goes both into the XML and into the group's id, so an unknown one reaches the lookup of
// the solver with otherwise valid parameters.
GroupXML_t inverter(const std::string& name = "CG_INVERTER")
{
  return {"<InvertParam><invType>" + name + "</invType><RsdCG>1e-11</RsdCG><MaxCG>500</MaxCG></InvertParam>", name,
          "/InvertParam"};
}

// Column (c, s) is 1 in its own colour and spin and 0 elsewhere, on the whole slice x[3] == 0 or
// at the origin alone.
LatticePropagator source(bool wall)
{
  LatticePropagator q = zero;
  LatticeFermion column;
  for (int c = 0; c < Nc; ++c)
    for (int s = 0; s < Ns; ++s) {
      // Cleared for each column, or the components set for earlier ones would stay.
      column = zero;
      Layout::forEachSite([&](int i, const Coords& x) {
        if (x[3] == 0 && (wall || x == Coords{0, 0, 0, 0})) column.elem(i).elem(s).elem(c) = RComplex<double>(1, 0);
      });
      FermToProp(column, q, c, s);
    }
  return q;
}

struct Solution
{
  LatticePropagator propagator = zero;
  // Starts at -1 so that a count of 0, which a zero source must give, is told apart from one that
  // was not set.
  int iterations = -1;
  std::string log;
};
Solution solve(const Action& action, const GaugeField& u, const LatticePropagator& source,
               QuarkSpinType spins = QUARK_SPIN_TYPE_FULL)
{
  Solution solution;
  XMLBufferWriter log;
  push(log, "log");
  const State state(action->createState(u));
  // The 0 and 3 match source(), which fills the slice 0 of direction 3. The log needs the open
  // element "log" around the call, and the tests use it in their paths.
  action->quarkProp(solution.propagator, log, source, 0, 3, state, inverter(), spins, false, solution.iterations);
  pop(log);
  solution.log = log.str();
  return solution;
}

// The actions are registered once, before action() looks up a name. The lattice and the seed are
// set anew for each test, so its random fields do not depend on which tests ran before.
class QProp : public testing::Test
{
protected:
  static void SetUpTestSuite() { EXPECT_TRUE(WilsonTypeFermActsEnv::registerAll()); }
  void SetUp() override
  {
    setLattice(4, 4, 4, 8);
    RNG::setrn(11);
  }
};

TEST_F(QProp, WallSourceOnTheUnitField)
{
  GaugeField u(Nd);
  u = 1.0;
  const Solution solution = solve(action("WILSON"), u, source(true));
  // On unit links a wall source leaves a problem in the eight time slices alone. The antiperiodic
  // momenta come in the pairs ±pi/8, ±3pi/8, ±5pi/8 and ±7pi/8, and a pair shares an eigenvalue,
  // so conjugate gradients need four steps for each of the twelve columns.
  EXPECT_EQ(solution.iterations, 12 * 4);

  XMLReader log = document(solution.log);
  EXPECT_EQ(log.count("/log/QuarkProp4/Qprop"), 12);
  for (int k = 1; k <= 12; ++k) {
    const std::string entry = "/log/QuarkProp4/Qprop[" + std::to_string(k) + "]/";
    int color, spin, n_count;
    Real resid;
    read(log, entry + "color_source", color);
    read(log, entry + "spin_source", spin);
    read(log, entry + "n_count", n_count);
    read(log, entry + "resid", resid);
    // Colour is the outer loop and spin the inner one, and XPath counts from 1: entry 6 is colour
    // 1, spin 1, as 4 * 1 + 1 = 5.
    EXPECT_EQ(4 * color + spin, k - 1);
    EXPECT_EQ(n_count, 4);
    EXPECT_LT(toDouble(resid), 1e-10);
  }
}

// Two actions with different operators, subsets and solvers have one propagator, which solves the Wilson matrix.
TEST_F(QProp, PointSourceWithAndWithoutPreconditioning)
{
  const GaugeField u = randomGauge();
  const LatticePropagator point = source(false);
  const Solution prec = solve(action("WILSON"), u, point), unprec = solve(action("UNPRECONDITIONED_WILSON"), u, point);
  EXPECT_LT(maxDifference(prec.propagator, unprec.propagator), 1e-9);
  EXPECT_LT(prec.iterations, unprec.iterations);

  // The -1 and the 0.5 repeat the boundary and the mass that action() sets. The operator acts on
  // both checkerboards, so the sites that the preconditioned solver rebuilds are tested too.
  const UnprecWilsonLinOp M(stateOf(u, -1), 0.5);
  LatticeFermion psi, chi, Mpsi;
  for (int c = 0; c < Nc; ++c)
    for (int s = 0; s < Ns; ++s) {
      PropToFerm(prec.propagator, psi, c, s);
      PropToFerm(point, chi, c, s);
      M(Mpsi, psi, PLUS);
      EXPECT_LT(maxDifference(Mpsi, chi), 1e-9);
    }
}

// An operator holds a copy of the links: a propagator needs one.
template <class FermAct> int operatorsOfAPropagator(const State& state)
{
  // Overrides linOp to count its calls while qprop builds the solver. The return type is taken
  // from the base because the two actions return different operator types, and the counter is
  // mutable because linOp is const.
  struct Counting : FermAct
  {
    using FermAct::FermAct;
    auto linOp(State state) const -> decltype(FermAct::linOp(state)) override
    {
      ++made;
      return FermAct::linOp(state);
    }
    mutable int made = 0;
  };
  // An empty handle will do, since the state is passed to qprop and the action need not create
  // one.
  const Handle<CreateFermState<LatticeFermion>> unused;
  const Counting action(unused, WilsonFermActParams());
  const Handle<SystemSolver<LatticeFermion>> solver(action.qprop(state, inverter()));
  return action.made;
}
TEST_F(QProp, MakesOneOperator)
{
  const State state = stateOf(randomGauge());
  EXPECT_EQ(operatorsOfAPropagator<EvenOddPrecWilsonFermAct>(state), 1);
  EXPECT_EQ(operatorsOfAPropagator<UnprecWilsonFermAct>(state), 1);
}

TEST_F(QProp, HalfOfTheSpinsFillTheOthers)
{
  const GaugeField u = randomGauge();
  const LatticePropagator point = source(false);
  const Solution full = solve(action("WILSON"), u, point);
  // Half the columns are solved and the others are copied from the column two spins away. For the
  // upper half spin 3 is minus spin 1; for the lower half spin 1 equals spin 3. The solved columns
  // must match the full run bit for bit.
  for (const QuarkSpinType type : {QUARK_SPIN_TYPE_UPPER, QUARK_SPIN_TYPE_LOWER}) {
    const bool upper = type == QUARK_SPIN_TYPE_UPPER;
    const Solution half = solve(action("WILSON"), u, point, type);
    LatticeFermion solved, filled, expected;
    for (int c = 0; c < Nc; ++c)
      for (int s = 0; s < 2; ++s) {
        PropToFerm(full.propagator, expected, c, upper ? s : s + 2);
        PropToFerm(half.propagator, solved, c, upper ? s : s + 2);
        PropToFerm(half.propagator, filled, c, upper ? s + 2 : s);
        EXPECT_TRUE(sameBits(solved, expected));
        EXPECT_TRUE(sameBits(filled, LatticeFermion((upper ? -1.0 : 1.0) * solved)));
      }
  }
}

TEST_F(QProp, ScaleAndZeroOfTheSource)
{
  const GaugeField u = randomGauge();
  LatticePropagator q = source(false);
  const Solution one = solve(action("WILSON"), u, q);
  // Each column now has the squared norm 1e-60. The solution must shrink by the same factor, which
  // fails if the solver stops on an absolute residual.
  q *= 1e-30;
  Solution small = solve(action("WILSON"), u, q);
  small.propagator *= 1e30;
  EXPECT_LT(maxDifference(one.propagator, small.propagator), 1e-12);
  q = zero;
  const Solution none = solve(action("WILSON"), u, q);
  EXPECT_EQ(none.iterations, 0);
  EXPECT_EQ(toDouble(norm2(none.propagator)), 0);
}

// Fermions vanish where the Schroedinger functional holds them, on the rebuilt even sites too, and nothing crosses.
TEST_F(QProp, SchroedingerFunctional)
{
  const std::string bc = "<FermionBC><FermBC>SCHROEDINGER_TRIVIAL_FERMBC</FermBC><loop_extent>1</loop_extent>"
                         "<SchrPhiMult>1</SchrPhiMult><decay_dir>3</decay_dir><theta>0 0 0</theta></FermionBC>";
  const Action prec = action("WILSON", bc), unprec = action("UNPRECONDITIONED_WILSON", bc);
  LatticePropagator q = zero;
  LatticeFermion column = randomFermion(), psi;
  // The source must obey the boundary condition too, so it is masked first. The other eleven
  // columns stay zero.
  prec->getFermBC().modifyF(column);
  FermToProp(column, q, 0, 0);
  const GaugeField u = randomGauge();
  const Solution solution = solve(prec, u, q);
  EXPECT_LT(maxDifference(solution.propagator, solve(unprec, u, q).propagator), 1e-9);

  PropToFerm(solution.propagator, psi, 0, 0);
  LatticeFermion masked = psi;
  prec->getFermBC().modifyF(masked);
  // Without this a solution of zero would pass the comparison with its masked copy.
  EXPECT_GT(toDouble(norm2(psi)), 0);
  EXPECT_TRUE(sameBits(psi, masked));
  Real resid;
  XMLReader log = document(solution.log);
  read(log, "/log/QuarkProp4/Qprop[1]/resid", resid);
  EXPECT_LT(toDouble(resid), 1e-9);
}

TEST_F(QProp, AnUnknownInverterLeavesTheOutputAlone)
{
  const Action wilson = action("WILSON");
  XMLBufferWriter log;
  push(log, "log");
  LatticePropagator q = source(false), solution;
  int iterations;
  const State state(wilson->createState(randomGauge()));
  EXPECT_THROW(wilson->quarkProp(solution, log, q, state, inverter("NO_INVERTER"), QUARK_SPIN_TYPE_FULL, iterations),
               std::string);
  // Closes "log" only if the exception left no element open inside it.
  pop(log);
  EXPECT_EQ(document(log.str()).count("/log/*"), 0);
}

TEST_F(QProp, ActionParameters)
{
  const auto mass = [](const std::string& content) {
    XMLReader xml = document("<a>" + content + "</a>");
    return toDouble(WilsonFermActParams(xml, "/a").Mass);
  };
  // The mass is 1 / (2 * Kappa) - 4, so 0.125 gives 4 - 4 = 0.
  EXPECT_EQ(mass("<Kappa>0.125</Kappa>"), 0);
  EXPECT_EQ(mass("<Mass>-0.2</Mass>"), -0.2);

  XMLReader xml = document("<a><Mass>0.1</Mass><AnisoParam><anisoP>true</anisoP><t_dir>3</t_dir><xi_0>2</xi_0>"
                           "<nu>0.9</nu></AnisoParam></a>");
  const WilsonFermActParams param(xml, "/a");
  XMLBufferWriter out;
  write(out, "b", param);
  XMLReader back = document(out.str());
  EXPECT_EQ(toDouble(WilsonFermActParams(back, "/b").anisoParam.nu), 0.9);
}

FATAL_TEST(QProp, MassAndKappa, "Error: found both a Kappa and a Mass tag")
{
  // The two values mean the same mass, yet giving both is refused.
  XMLReader xml = document("<a><Mass>0</Mass><Kappa>0.125</Kappa></a>");
  WilsonFermActParams(xml, "/a");
}
FATAL_TEST(QProp, NeitherMassNorKappa, "Error: neither Mass or Kappa found")
{
  XMLReader xml = document("<a/>");
  WilsonFermActParams(xml, "/a");
}
} // namespace
