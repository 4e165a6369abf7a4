// Boundary conditions made by name from XML: which links and fermions they change, and into what.
#include "test_gauge.h"

#include "actions/ferm/fermbcs/fermbc_aggregate.h"
#include "actions/ferm/fermbcs/schr_fermbc.h"
#include "actions/ferm/fermbcs/simple_fermbc.h"
#include "actions/gauge/gaugebcs/gaugebc_aggregate.h"
#include "actions/gauge/gaugebcs/schr_gaugebc_kinds.h"
#include "actions/gauge/gaugebcs/simple_gaugebc.h"
#include "meas/glue/polylp.h"
#include "support/fatal_cases.h"

#include <complex>
#include <numbers>

namespace {
using std::numbers::pi;

// Directions 0 and 3 have extent 8, the others 4 and 6, so formulas with the extent of a wrong
// direction mostly fail. The readers find conditions by name, which needs the registrations first.
void prepare()
{
  setLattice(8, 4, 6, 8);
  GaugeTypeGaugeBCEnv::registerAll();
  WilsonTypeFermBCEnv::registerAll();
  StaggeredTypeFermBCEnv::registerAll();
}

class BoundaryConditions : public testing::Test
{
protected:
  static void SetUpTestSuite() { prepare(); }
  // Each test starts from the same seed, so its random fields do not depend on which tests ran
  // before it.
  void SetUp() override { RNG::setrn(11); }
};

XMLReader document(const std::string& content)
{
  std::istringstream text("<in>" + content + "</in>");
  return XMLReader(text);
}
Handle<GaugeBC<>> gaugeBC(const std::string& name, const std::string& parameters = "")
{
  XMLReader xml = document("<GaugeBC><Name>" + name + "</Name>" + parameters + "</GaugeBC>");
  return GaugeTypeGaugeBCEnv::reader(xml, "/in");
}
Handle<FermBC<LatticeFermion>> fermBC(const std::string& content)
{
  // Takes the whole content of the group, so that a case can give a bare boundary, a FermionBC
  // group, or both.
  XMLReader xml = document(content);
  return WilsonTypeFermBCEnv::reader(xml, "/in");
}
Handle<FermBC<LatticeFermion>> fermBC(const std::string& name, const std::string& parameters)
{
  return fermBC("<FermionBC><FermBC>" + name + "</FermBC>" + parameters + "</FermionBC>");
}

std::string schr(int loop_extent, int decay_dir, double mult = 1)
{
  std::ostringstream text;
  text << "<SchrPhiMult>" << mult << "</SchrPhiMult><decay_dir>" << decay_dir << "</decay_dir><loop_extent>"
       << loop_extent << "</loop_extent>";
  return text.str();
}

const char factorsWithI[] = "<boundary><elem><re>1</re><im>0</im></elem><elem><re>0</re><im>1</im></elem>"
                            "<elem><re>1</re><im>0</im></elem><elem><re>-1</re><im>0</im></elem></boundary>";

// Works on its own copy of the field, so the caller can still compare with the unmodified one.
GaugeField modified(const BoundCond<>& bc, GaugeField u)
{
  bc.modify(u);
  return u;
}

// A line around direction mu passes the boundary once, whatever site it starts from.
TEST_F(BoundaryConditions, FactorsAppearInTheLoopsOfTheirDirection)
{
  const std::complex<double> i(0, 1);
  // The phase factor of an angle given in units of pi: turn(0.5) is i and turn(1) is -1.
  const auto turn = [](double byPi) { return std::polar(1.0, pi * byPi); };
  const std::string twist = "<boundary>1 1 -1 1</boundary><phases_by_pi>0.5 0.25 -1.5</phases_by_pi>";
  struct Case
  {
    Handle<BoundCond<>> bc;
    std::array<std::complex<double>, Nd> factors;
    bool nontrivial;
  };
  // A fifth boundary factor is ignored, and a FermionBC group wins over a bare boundary. Twists
  // multiply the boundary factor and add up in a repeated direction: phases_dir 2 2 1 gives
  // direction 2 the angle 0.5 + 0.25 = 0.75 and the factor -1, hence -turn(0.75), and direction 1
  // gets turn(-1.5).
  const Case cases[] = {
      {gaugeBC("PERIODIC_GAUGEBC"), {1, 1, 1, 1}, false},
      {gaugeBC("SIMPLE_GAUGEBC", factorsWithI), {1, i, 1, -1}, false},
      {fermBC("PERIODIC_FERMBC", ""), {1, 1, 1, 1}, false},
      {fermBC("SIMPLE_FERMBC", "<boundary>-1 1 0 2</boundary>"), {-1, 1, 0, 2}, false},
      {fermBC("<boundary>1 1 1 -1</boundary>"), {1, 1, 1, -1}, false},
      {fermBC("<boundary>-1 1 1 1 -1</boundary>"), {-1, 1, 1, 1}, false},
      {fermBC("<boundary>1 1 1 -1</boundary><FermionBC><FermBC>PERIODIC_FERMBC</FermBC></FermionBC>"),
       {1, 1, 1, 1},
       false},
      {fermBC("TWISTED_FERMBC", twist + "<phases_dir>0 1 3</phases_dir>"),
       {turn(0.5), turn(0.25), -1, turn(-1.5)},
       true},
      {fermBC("TWISTED_FERMBC", twist + "<phases_dir>2 2 1</phases_dir>"), {1, turn(-1.5), -turn(0.75), 1}, true},
  };
  const GaugeField u = randomGauge();
  multi1d<Complex> before, after;
  polylp(u, before);
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    const GaugeField v = modified(*c.bc, u);
    polylp(v, after);
    for (int mu = 0; mu < Nd; ++mu) {
      const Complex factor = cmplx(Real(c.factors[mu].real()), Real(c.factors[mu].imag()));
      // The norm is squared, so the loops may differ by about 1e-14.
      EXPECT_LT(toDouble(localNorm2(after[mu] - factor * before[mu])), 1e-28) << mu;
      // A direction with factor 1 must not be touched at all, not even multiplied by 1 with
      // rounding.
      if (c.factors[mu] == 1.0) {
        EXPECT_TRUE(sameBits(u[mu], v[mu])) << mu;
      }
    }
    EXPECT_EQ(c.bc->nontrivialP(), c.nontrivial);
    GaugeField force = u;
    // These conditions fix no links, so zero() has to leave the force as it was.
    c.bc->zero(force);
    for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(u[mu], force[mu]));
  }
}

TEST_F(BoundaryConditions, StaggeredFermionsHaveTheSimpleKindOnly)
{
  XMLReader xml = document("<boundary>1 1 1 -1</boundary>");
  const auto bc = StaggeredTypeFermBCEnv::reader(xml, "/in");
  const GaugeField u = randomGauge(), v = modified(*bc, u), w = modified(*fermBC("<boundary>1 1 1 -1</boundary>"), u);
  for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(v[mu], w[mu]));

  XMLReader periodic = document("<FermionBC><FermBC>PERIODIC_FERMBC</FermBC></FermionBC>");
  // The periodic kind is registered for Wilson fermions but not for staggered ones, and the lookup
  // throws a string.
  EXPECT_THROW(StaggeredTypeFermBCEnv::reader(periodic, "/in"), std::string);
}

// The slices of the decay direction on which links are fixed: along it, and across it.
TEST_F(BoundaryConditions, SchroedingerFunctionalsFixTheLinksAtBothEnds)
{
  const GaugeField u = randomGauge();
  for (const char* name : {"TRIVIAL", "NONPERT", "COUPLING", "CHROMOMAG", "ZERO"})
    for (int t : {1, 3})
      for (int extent : {1, 2}) {
        SCOPED_TRACE(testing::Message() << name << " " << t << " " << extent);
        const auto bc = gaugeBC("SCHROEDINGER_" + std::string(name) + "_GAUGEBC", schr(extent, t));
        const GaugeField v = modified(*bc, u), twice = modified(*bc, v);
        GaugeField force = u;
        bc->zero(force);
        const int L = Layout::lattSize()[t];
        int wrong = 0;
        Layout::forEachSite([&](int i, const Coords& x) {
          for (int mu = 0; mu < Nd; ++mu) {
            const int s = x[t];
            // With L = 8 and extent 1, links along t are fixed on slice 7 and links across it on 0
            // and 7. With extent 2 they are fixed on 0, 6, 7 and on 0, 1, 6, 7.
            const bool fixed = s == L - 1 || (extent == 2 && s == L - 2) ||
                               (mu == t ? extent == 2 && s == 0 : s == 0 || (extent == 2 && s == 1));
            const auto same = [&](const GaugeField& a, const GaugeField& b) {
              return std::memcmp(&a[mu].elem(i), &b[mu].elem(i), sizeof(ColorMatrixOf<double>)) == 0;
            };
            // Counts three kinds of error: a fixed link or force that kept its random value, a
            // free one that changed, and a second modify that changes anything. The comparison is
            // by bytes.
            wrong += fixed == same(u, v) || fixed == same(u, force) || !same(v, twice);
            // The force on a fixed link has to vanish, or the integrator would move the link; the
            // first number of the matrix is looked at.
            if (fixed) wrong += numbersOf(force[mu].elem(i))[0] != 0;
          }
        });
        EXPECT_EQ(wrong, 0);
        EXPECT_TRUE(bc->nontrivialP());
      }
}

// The diagonal entry for colour k at local site i, as a standard complex number. The classical
// fields are diagonal in colour, so these entries hold their phases.
std::complex<double> diagonal(const LatticeColorMatrix& u, int i, int k)
{
  const auto& z = u.elem(i).elem().elem(k, k);
  return {z.real(), z.imag()};
}

// Colour phases of a link in direction 0 at the lower and at the upper end, in units of pi / (12 L_0) = pi / 96.
TEST_F(BoundaryConditions, ClassicalFieldsJoinTheTwoEnds)
{
  struct Case
  {
    const char* name;
    double mult;
    std::array<double, 3> lower, upper;
  };
  for (const Case& c : {Case{"NONPERT", 1, {-2, 0, 2}, {-10, 4, 6}}, Case{"COUPLING", 2, {-8, 0, 8}, {-24, 8, 16}},
                        Case{"TRIVIAL", 1, {0, 0, 0}, {0, 0, 0}}})
    for (int extent : {1, 2}) {
      const auto bc =
          gaugeBC("SCHROEDINGER_" + std::string(c.name) + "_GAUGEBC", schr(extent, 3, c.mult)).cast<SchrSFGaugeBC>();
      const GaugeField& u = bc->SFBndFld();
      // The phases go linearly from lower on slice 0 to upper on slice T, which is 7 for extent 1
      // and 6 for extent 2. For NONPERT and colour 0 that is from -2 at slice 0 to -10 at slice T.
      const int T = 8 - extent;
      double error = 0;
      Layout::forEachSite([&](int i, const Coords& x) {
        for (int k = 0; k < Nc; ++k) {
          // This is the phase in direction 0, with extent 8. Direction 1 has extent 4, so its unit
          // is twice as large, pi / (12 * 4) = pi / 48, and the links along the decay direction
          // are 1.
          const double phase = c.lower[k] + (c.upper[k] - c.lower[k]) * x[3] / T;
          error = std::max({error, std::abs(diagonal(u[0], i, k) - std::polar(1.0, phase * pi / 96)),
                            std::abs(diagonal(u[1], i, k) - std::polar(1.0, phase * pi / 48)),
                            std::abs(diagonal(u[3], i, k) - 1.0)});
        }
      });
      EXPECT_LT(error, 1e-14) << c.name << extent;
    }
}

bool onAFace(const Coords& x)
{
  bool face = false;
  for (int mu = 0; mu < Nd; ++mu) face |= x[mu] == 0 || x[mu] == Layout::lattSize()[mu] - 1;
  return face;
}

TEST_F(BoundaryConditions, ChromomagneticAndDirichletFields)
{
  for (int t : {0, 3}) {
    const auto bc = gaugeBC("SCHROEDINGER_CHROMOMAG_GAUGEBC", schr(1, t)).cast<SchrGaugeBC>();
    // The phase varies along direction 2 if time is direction 3, and along direction 3 if it is
    // direction 0.
    const int k = t == 3 ? 2 : 3;
    double error = 0;
    Layout::forEachSite([&](int i, const Coords& x) {
      // Winds once around direction k, so the field is periodic there.
      const auto phase = std::polar(1.0, 2 * pi * x[k] / Layout::lattSize()[k]);
      const LatticeColorMatrix& u = bc->SFBndFld()[0];
      // Only the product of the other two colours is tested: together with the first it has to
      // give determinant 1, however the phase is shared between them.
      error = std::max(
          {error, std::abs(diagonal(u, i, 0) - phase), std::abs(diagonal(u, i, 1) * diagonal(u, i, 2) * phase - 1.0)});
    });
    EXPECT_LT(error, 1e-14);
  }

  // This kind accepts a loop extent of 7, while the chromomagnetic one refuses 3.
  const auto dirichlet = gaugeBC("SCHROEDINGER_DIRICHLET_GAUGEBC", schr(7, 3));
  const GaugeField v = modified(*dirichlet, randomGauge());
  int wrong = 0;
  Layout::forEachSite([&](int i, const Coords& x) {
    // A link vanishes if its site lies on any face, or if it starts on slice L - 2 of its own
    // direction and so ends on the last slice.
    for (int mu = 0; mu < Nd; ++mu)
      wrong += (numbersOf(v[mu].elem(i))[0] == 0) != (onAFace(x) || x[mu] == Layout::lattSize()[mu] - 2);
  });
  EXPECT_EQ(wrong, 0);
}

TEST_F(BoundaryConditions, SchroedingerFunctionalFermions)
{
  const std::string theta = "<theta>0.5 0 -0.25</theta>";
  for (const char* name : {"TRIVIAL", "NONPERT", "COUPLING", "CHROMOMAG"})
    for (int t : {0, 3})
      for (int extent : {1, 2}) {
        SCOPED_TRACE(testing::Message() << name << " " << t << " " << extent);
        const std::string kind = "SCHROEDINGER_" + std::string(name);
        const auto bc = fermBC(kind + "_FERMBC", schr(extent, t) + theta).cast<SchrFermBC>();
        const auto gauge = gaugeBC(kind + "_GAUGEBC", schr(extent, t));
        const int L = Layout::lattSize()[t];
        // For L = 8 the range is 0 to 6 with extent 1, and 1 to 5 with extent 2.
        EXPECT_EQ(bc->getDecayMin(), extent - 1);
        EXPECT_EQ(bc->getDecayMax(), L - 1 - extent);

        // Links: those of the gauge condition, the fixed ones of the first and third other direction twisted.
        const GaugeField u = randomGauge(), twisted = modified(*bc, u), plain = modified(*gauge, u);
        // Twice the entries of theta, because the angle per link is 2 pi theta / L. The counter n
        // moves on only at directions other than t, so theta belongs to these in ascending order;
        // for t = 3, direction 0 gets pi / 8 per link.
        const double byPi[] = {1, 0, -0.5};
        int n = 0;
        for (int mu = 0; mu < Nd; ++mu) {
          const double angle = mu == t ? 0 : pi * byPi[n++] / Layout::lattSize()[mu];
          LatticeColorMatrix expected = plain[mu];
          // Only links inside the mask of fixed links carry the twist. The free links stay as the
          // gauge condition left them.
          copymask(expected, bc->lSFmask()[mu],
                   LatticeColorMatrix(cmplx(Real(std::cos(angle)), Real(std::sin(angle))) * plain[mu]));
          EXPECT_LT(maxDifference(twisted[mu], expected), 1e-15) << mu;
        }

        LatticeFermion psi, whole;
        gaussian(psi);
        whole = psi;
        bc->modifyF(psi, even); // the odd sites too
        int wrong = 0;
        Layout::forEachSite([&](int i, const Coords& x) {
          // The fermion vanishes on as many slices at each end as the loop extent says: for L = 8
          // and extent 2 on 0, 1, 6 and 7. Elsewhere it must be unchanged, tested on one number of
          // each site.
          const bool end = x[t] < extent || x[t] >= L - extent;
          wrong += numbersOf(psi.elem(i))[5] != (end ? 0 : numbersOf(whole.elem(i))[5]);
        });
        EXPECT_EQ(wrong, 0);
      }

  LatticeFermion psi;
  gaussian(psi);
  fermBC("SCHROEDINGER_DIRICHLET_FERMBC", schr(1, 3) + theta)->modifyF(psi);
  int wrong = 0;
  // The Dirichlet kind clears the fermion on the faces of all four directions, not only at the
  // ends of the decay direction.
  Layout::forEachSite([&](int i, const Coords& x) { wrong += (numbersOf(psi.elem(i))[0] == 0) != onAFace(x); });
  EXPECT_EQ(wrong, 0);
}

TEST_F(BoundaryConditions, ParametersSurviveXML)
{
  XMLBufferWriter out;
  // The readers below look under /in, so both groups are written inside one element of that name.
  push(out, "in");
  SimpleFermBCParams simple;
  simple.boundary = multi1d<int>(Nd);
  // Sets all four entries, after the line above has given the array its size.
  simple.boundary = -1;
  write(out, "FermionBC", simple);
  SchrGaugeBCParams functional;
  functional.decay_dir = 2;
  functional.loop_extent = 2;
  functional.SchrPhiMult = 0.5;
  write(out, "Functional", functional);
  pop(out);

  XMLReader in(out);
  multi1d<Complex> before, after;
  const GaugeField u = randomGauge();
  polylp(u, before);
  polylp(modified(*WilsonTypeFermBCEnv::reader(in, "/in"), u), after);
  // The factor -1 in every direction flips the sign of each loop, so the sum of before and after
  // vanishes.
  for (int mu = 0; mu < Nd; ++mu) EXPECT_LT(toDouble(localNorm2(after[mu] + before[mu])), 1e-28);

  SchrGaugeBCParams again;
  read(in, "/in/Functional", again);
  EXPECT_EQ(again.decay_dir, 2);
  EXPECT_EQ(again.loop_extent, 2);
  // The multiplier 0.5 has an exact binary form, which allows an exact comparison after the way
  // through text.
  EXPECT_EQ(toDouble(again.SchrPhiMult), 0.5);
}

// Each case calls prepare() itself before the statement that has to end the program with the given
// text. The statement may be several, separated by semicolons, but a comma outside round brackets
// would split the macro argument.
#define REFUSED(name, text, statement)                                                                                 \
  FATAL_TEST(BoundaryConditions, name, text)                                                                           \
  {                                                                                                                    \
    prepare();                                                                                                         \
    statement;                                                                                                         \
  }
// Some of the limits below: with extent 2 both ends together need more than the 2 slices of the
// small lattice, and an angle of 1.7e308 is still a finite double, but twice that is not, so the
// links built from it are not finite.
REFUSED(NoGaugeBC, "Error: GaugeBC group not found", XMLReader xml = document("");
        GaugeTypeGaugeBCEnv::reader(xml, "/in"))
REFUSED(NoFermBC, "Error: neither FermionBC group nor boundary found", fermBC(""))
REFUSED(GaugeFactors, "boundary needs 4 factors, but has 1",
        gaugeBC("SIMPLE_GAUGEBC", "<boundary><elem><re>1</re><im>0</im></elem></boundary>"))
REFUSED(FermFactors, "Invalid size for boundary. Should be 4  but is 3", fermBC("<boundary>1 1 1</boundary>"))
REFUSED(DecayDirection, "decay_dir should be between 0 and 3 but is 4",
        gaugeBC("SCHROEDINGER_TRIVIAL_GAUGEBC", schr(1, 4)))
REFUSED(LoopExtent, "SchrSFGaugeBC: unsupported igluetmp = 3", gaugeBC("SCHROEDINGER_CHROMOMAG_GAUGEBC", schr(3, 3)))
REFUSED(Theta, "Invalid size for theta. Should be 3  but is 2",
        fermBC("SCHROEDINGER_DIRICHLET_FERMBC", schr(1, 3) + "<theta>0 0</theta>"))
REFUSED(NoRoomBetweenTheEnds, "no room between the two ends of direction 3", setLattice(4, 4, 4, 2);
        gaugeBC("SCHROEDINGER_TRIVIAL_GAUGEBC", schr(2, 3)))
REFUSED(TwistDirection, "Invalid value in phases_dir, direction 2 should be between 0 and 3 but is -1",
        fermBC("TWISTED_FERMBC",
               "<boundary>1 1 1 1</boundary><phases_by_pi>0 0 0</phases_by_pi><phases_dir>0 1 -1</phases_dir>"))
REFUSED(TwistAngles, "TwistedFermBCParams: Invalid size for phases_by_pi. Should be 3  but is 4",
        fermBC("TWISTED_FERMBC",
               "<boundary>1 1 1 1</boundary><phases_by_pi>0 0 0 0</phases_by_pi><phases_dir>0 1 2</phases_dir>"))
REFUSED(ArraysOfFermions, "not implemented", multi1d<LatticeFermion> psi(2);
        fermBC("SCHROEDINGER_TRIVIAL_FERMBC", schr(1, 3) + "<theta>0 0 0</theta>")->modifyF(psi))
REFUSED(ArraysOnASubset, "not implemented", multi1d<LatticeFermion> psi(2);
        fermBC("SCHROEDINGER_TRIVIAL_FERMBC", schr(1, 3) + "<theta>0 0 0</theta>")->modifyF(psi, rb[1]))
REFUSED(
    DirichletEnd, "getDecayMax: unsupport max extent",
    fermBC("SCHROEDINGER_DIRICHLET_FERMBC", schr(7, 3) + "<theta>0 0 0</theta>").cast<SchrSFFermBC>()->getDecayMax())
REFUSED(Overflow, "the fixed links are not finite",
        fermBC("SCHROEDINGER_NONPERT_FERMBC", schr(1, 3) + "<theta>0 1.7e308 0</theta>"))
} // namespace
