// Fields in lanes against one at a time: the stencil, the hopping term, and the solvers.
#include "test_wilson.h"

#include "actions/ferm/fermacts/wilson_fermact.h"
#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "actions/ferm/invert/invcg1.h"
#include "actions/ferm/invert/syssolver_aggregate.h"
#include "actions/ferm/invert/syssolver_cg.h"
#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/linop/wilson_linop.h"
#include "fermact.h"

#include <regex>

namespace {
using Fermions = std::vector<LatticeFermion>;
using Results = std::vector<SystemSolverResults_t>;

Fermions randomFermions(int n)
{
  Fermions fields(n);
  for (LatticeFermion& f : fields) gaussian(f);
  return fields;
}

// The factories are filled once, before an action or solver is asked for by name. Lattice and seed
// are set again before each test, so the fields a test draws do not depend on the tests before it.
class Columns : public testing::Test
{
protected:
  static void SetUpTestSuite()
  {
    for (const auto registerAll :
         {CreateFermStateEnv::registerAll, LinOpSysSolverEnv::registerAll, MdagMSysSolverEnv::registerAll,
          EvenOddPrecWilsonFermActEnv::registerAll, UnprecWilsonFermActEnv::registerAll})
      registerAll();
  }
  void SetUp() override
  {
    setLattice(4, 4, 4, 8);
    RNG::setrn(11);
  }
};

// The second lattice has blocks of unequal size; the third, where it fits, neighbours of one checkerboard.
TEST_F(Columns, HoppingTermOnAnyNumberOfLanes)
{
  // In an extent of 3 the step round the edge joins the even coordinates 2 and 0, and in an extent
  // of 1 a site is its own neighbour. Several processes get even extents instead.
  const bool alone = Layout::numNodes() == 1;
  for (const Coords L : {Coords{4, 4, 4, 8}, Coords{10, 10, 14, 4}, alone ? Coords{2, 3, 1, 3} : Coords{4, 2, 2, 4}}) {
    setLattice(L[0], L[1], L[2], L[3]);
    const GaugeField u = randomGauge();
    for (const int lanes : {1, 4, 7})
      for (const PlusMinus isign : {PLUS, MINUS}) {
        const WilsonHop D(u, 4 * lanes * lanes); // the more, the smaller the blocks of sites
        const Fermions psi = randomFermions(lanes);
        const LaneFermion in(all, psi);
        LaneFermion out(all, lanes);
        // onLanes fills checkerboard 0 with one group of lanes per call; onSites fills
        // checkerboard 1 and passes a pointer that is indexed by the group. Together they write
        // all of out, so a mistake in either shows in the comparison below.
        D.onLanes(in, isign, 0, [&](int site, int g, const LaneSpinor& x) { out(site, g) = x; });
        D.onSites(in, isign, 1, [&](int site, int g, const LaneSpinor* x) { out(site, g) = x[g]; });
        Fermions chi(lanes);
        out.unpack(chi);
        for (int l = 0; l < lanes; ++l) {
          LatticeFermion expected;
          for (int cb = 0; cb < 2; ++cb) D.apply(expected, psi[l], isign, cb);
          EXPECT_LT(maxDifference(chi[l], expected), 1e-13) << lanes << " lanes";
        }
      }
  }
}

TEST_F(Columns, StencilWithoutSpinsIsASumOfShifts)
{
  const GaugeField u = randomGauge();
  // The function is given the position in the list of maps, not a direction of the lattice: u[1]
  // goes with the backward shift along 0. It is used without an adjoint, as in the sum below.
  const Stencil K({&shift.map(FORWARD, 3), &shift.map(BACKWARD, 0), &shift.map(FORWARD, 2)},
                  [&](int d) { return u[d]; });
  std::vector<LatticeStaggeredFermion> psi(3), chi(3);
  for (auto& f : psi) gaussian(f);
  const LaneStaggeredFermion in(all, psi);
  LaneStaggeredFermion out(all, 3);
  for (int cb = 0; cb < 2; ++cb)
    K.apply<3>(
        in, cb, [&](int site, int g, const auto& x) { out(site, g) = x; }, out);
  out.unpack(chi);
  for (int l = 0; l < 3; ++l) {
    const LatticeStaggeredFermion expected =
        u[0] * shift(psi[l], FORWARD, 3) + u[1] * shift(psi[l], BACKWARD, 0) + u[2] * shift(psi[l], FORWARD, 2);
    EXPECT_LT(maxDifference(chi[l], expected), 1e-13);
  }
}

FATAL_TEST(Columns, StencilOnTheWrongCheckerboard, "has to live on all sites that it reads")
{
  setLattice(4, 4, 4, 8);
  const Stencil K({&shift.map(FORWARD, 3)}, [](int) { return LatticeColorMatrix(zero); });
  // The field has even sites only, while the sites one step forward from checkerboard 0 are odd on
  // this lattice.
  const LaneStaggeredFermion psi(even, 1);
  K.apply<1>(psi, 0, [](int, int, const auto&) {});
}

// Both console streams while it lives, without their numbers.
class Console
{
public:
  // text is declared before the two pointers, so it exists before either stream is turned to its
  // buffer. Sharing one buffer keeps the lines of both streams in order.
  Console() : out(std::cout.rdbuf(text.rdbuf())), err(std::cerr.rdbuf(text.rdbuf())) {}
  ~Console() { std::cout.rdbuf(out), std::cerr.rdbuf(err); }
  // A number starts at a digit and takes in the digits, signs, points and e that follow: "12 of
  // 3.4e-09" becomes "# of #". Two runs may thus differ in rounding, but not in wording or number
  // of lines.
  std::string lines() const { return std::regex_replace(text.str(), std::regex("[0-9][-+.e0-9]*"), "#"); }

private:
  std::ostringstream text;
  std::streambuf *out, *err;
};

struct Solved
{
  Fermions psi;
  Results results;
  std::string console;
};
Solved solve(const SystemSolver<LatticeFermion>& solver, const Fermions& guess, const Fermions& chi, bool together)
{
  Solved s{guess, {}, {}};
  const Console console;
  // The qualified name goes round the virtual call and runs the base class's own solveColumns. The
  // solution replaces the copy in s.psi, so the caller's guess can serve both roads.
  s.results = together ? solver.solveColumns(s.psi, chi) : solver.SystemSolver::solveColumns(s.psi, chi);
  s.console = console.lines();
  return s;
}

const std::string antiperiodic = "<boundary>1 1 1 -1</boundary>";
const std::string anisotropic =
    antiperiodic + "<AnisoParam><anisoP>true</anisoP><t_dir>3</t_dir><xi_0>2.5</xi_0><nu>0.9</nu></AnisoParam>";
std::string schroedinger(const std::string& kind)
{
  return "<FermionBC><FermBC>SCHROEDINGER_" + kind +
         "_FERMBC</FermBC><SchrPhiMult>1</SchrPhiMult><decay_dir>3</decay_dir><loop_extent>1</loop_extent>"
         "<theta>0.1 0.2 0.3</theta></FermionBC>";
}

// Column 1 is zero, column 2 starts near its solution, column 5 is tiny: the columns of a group stop apart.
TEST_F(Columns, TogetherAsOneAtATime)
{
  const struct
  {
    std::string parameters;
    int MaxCG, numRestarts;
  } cases[] = {{antiperiodic, 500, 1},
               {anisotropic, 9, 2}, // some columns miss the target
               {schroedinger("NONPERT"), 500, 2},
               {schroedinger("DIRICHLET"), 500, 1}};
  const GaugeField u = randomGauge();
  for (const std::string name : {"WILSON", "UNPRECONDITIONED_WILSON"})
    for (const auto& [parameters, MaxCG, numRestarts] : cases) {
      SCOPED_TRACE(name + parameters);
      XMLReader xml = document("<a><Mass>1.5</Mass>" + parameters + "</a>");
      const Handle<WilsonTypeFermAct<LatticeFermion>> action(
          WilsonTypeFermActFactory::Instance().createObject(name, xml, "/a"));
      const State state(action->createState(u));
      const GroupXML_t inverter{"<i><RsdCG>1e-8</RsdCG><MaxCG>" + std::to_string(MaxCG) + "</MaxCG><numRestarts>" +
                                    std::to_string(numRestarts) + "</numRestarts></i>",
                                "CG_INVERTER", "/i"};
      using Solver = Handle<SystemSolver<LatticeFermion>>;
      for (const Solver& solver : {Solver(action->qprop(state, inverter)), Solver(action->invMdagM(state, inverter))}) {
        // Without this the solver might have no road in lanes, and the test would compare the
        // plain one with itself.
        ASSERT_GT(solver->columnsAtOnce(), 1);
        Fermions chi = randomFermions(6), guess(6);
        for (int c = 0; c < 6; ++c) guess[c] = zero, action->getFermBC().modifyF(chi[c]);
        chi[1] = zero;
        chi[5] *= 1e-30;
        // Scaling the solution by 1.00001 leaves a relative error of 1e-5, above the target of
        // 1e-8: the column still iterates, but less than column 0, which starts from zero. With
        // MaxCG 9 this solve may itself stop short, so the counts are compared for 500 only.
        guess[2] = solve(*solver, {guess[2]}, {chi[2]}, false).psi[0];
        guess[2] *= 1.00001;

        const Solved together = solve(*solver, guess, chi, true), alone = solve(*solver, guess, chi, false);
        EXPECT_EQ(together.console, alone.console);
        EXPECT_EQ(together.results[1].n_count, 0);
        if (MaxCG == 500) {
          EXPECT_LT(together.results[2].n_count, together.results[0].n_count);
        }
        for (int c = 0; c < 6; ++c) {
          // The solution of column 5 is about 1e-30, and an unscaled bound of 1e-12 would accept
          // even zero there.
          const double scale = c == 5 ? 1e-30 : 1, resid = toDouble(alone.results[c].resid);
          EXPECT_EQ(together.results[c].n_count, alone.results[c].n_count) << c;
          EXPECT_NEAR(toDouble(together.results[c].resid), resid, 1e-4 * resid) << c;
          EXPECT_LT(maxDifference(together.psi[c], alone.psi[c]), 1e-12 * scale) << c;
        }

        // In other lanes and other company a column has the same bits.
        const Solved regrouped = solve(*solver, {guess[4], guess[2], guess[0]}, {chi[4], chi[2], chi[0]}, true);
        // Lanes 0, 1, 2 now hold columns 4, 2, 0, hence the index 4 - 2 * c.
        for (int c = 0; c < 3; ++c) EXPECT_TRUE(sameBits(regrouped.psi[c], together.psi[4 - 2 * c])) << c;
      }
    }
}

// The Wilson matrix on every slice.
class Slices : public LinearOperatorArray<LatticeFermion>
{
public:
  explicit Slices(const State& state) : M(state, 0.5) {}
  int size() const override { return 5; }
  const OrderedSubset& subset() const override { return M.subset(); }
  void operator()(Field& chi, const Field& psi, PlusMinus isign) const override
  {
    for (int i = 0; i < size(); ++i) M(chi[i], psi[i], isign);
  }
  const EvenOddPrecWilsonLinOp M;
};
// The same matrix with a second entrance for fields in lanes. The counter, mutable because
// applying is const, shows at the end of the test that this entrance was really used.
struct SlicesInLanes : Slices, LaneOperator<LatticeFermion>
{
  using Slices::Slices;
  void applyToLanes(LaneResult<LatticeFermion>& chi, const LaneFermion& psi, PlusMinus isign) const override
  {
    ++applications;
    M.applyToLanes(chi, psi, isign);
  }
  mutable int applications = 0;
};

// After a few iterations, slices solved as systems of their own would differ.
TEST_F(Columns, SlicesInLanesAreOneSystem)
{
  const State state = stateOf(randomGauge());
  const SlicesInLanes inLanes(state);
  // Three iterations stop before convergence, where the iterates still depend on step lengths
  // taken over all five slices at once. After convergence the solutions would agree even if each
  // slice had its own.
  for (const int MaxCG : {3, 500}) {
    multi1d<LatticeFermion> chi(5), psi(5);
    for (int i = 0; i < 5; ++i) chi[i] = (i + 1.0) * randomFermion(), psi[i] = randomFermion();
    // Copied before the first solve overwrites psi, so that both start from the same guess.
    multi1d<LatticeFermion> expected = psi;
    const SystemSolverResults_t result = InvCG2(inLanes, chi, psi, 1e-8, MaxCG);
    const SystemSolverResults_t plain = InvCG2(Slices(state), chi, expected, 1e-8, MaxCG);
    EXPECT_EQ(result.n_count, plain.n_count);
    EXPECT_NEAR(toDouble(result.resid / plain.resid), 1, 1e-4);
    for (int i = 0; i < 5; ++i) EXPECT_LT(maxDifference(psi[i], expected[i]), 1e-12);
  }
  EXPECT_GT(inLanes.applications, 0);
}

// The diagonal is zero, and the Schur complement divides by it.
Handle<LinearOperator<LatticeFermion>> singular()
{
  setLattice(4, 4, 4, 8);
  // The diagonal of the Wilson matrix is 4 plus the mass, here 4 - 4 = 0. The first residual
  // already needs the operator, so the failure is seen at iteration 0.
  return Handle<LinearOperator<LatticeFermion>>(new EvenOddPrecWilsonLinOp(stateOf(randomGauge()), -4.0));
}

FATAL_TEST(Columns, NotFiniteTogether, "the residual is not finite at iteration 0")
{
  const auto M = singular();
  Fermions psi = randomFermions(2);
  InvCG2<LatticeFermion>(*M, RightHandSide::chi, randomFermions(2), psi, SysSolverCGParams());
}

FATAL_TEST(Columns, NotFiniteAlone, "the residual is not finite at iteration 0")
{
  const auto M = singular();
  LatticeFermion psi = randomFermion();
  InvCG2(*M, randomFermion(), psi, 1e-8, 100);
}

// M = 0: the first step is infinite.
FATAL_TEST(Columns, NotFiniteLater, "the residual is not finite at iteration 1")
{
  setLattice(4, 4, 4, 8);
  GaugeField u(Nd);
  u = zero;
  // Starting from zero, the first residual is the source itself and finite. The step length then
  // divides by a product with M applied to the direction, which is 0, so the trouble appears at
  // iteration 1.
  LatticeFermion psi = zero;
  InvCG1(UnprecWilsonLinOp(stateOf(u), -4.0), randomFermion(), psi, 1e-8, 100);
}
} // namespace
