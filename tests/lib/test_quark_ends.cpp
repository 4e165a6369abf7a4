// Shell sources and sinks, walls, waves and noise.
#include "test_smearing.h"

#include "meas/ends/end_smearing.h"
#include "meas/sinks/sh_sink_smearing.h"
#include "meas/sinks/sink_smearing_aggregate.h"
#include "meas/smear/displace.h"
#include "meas/smear/gaus_smear.h"
#include "meas/smear/stout_smear.h"
#include "meas/sources/quark_source_construction.h"
#include "meas/sources/sh_source_const.h"
#include "meas/sources/source_const_aggregate.h"
#include "meas/sources/source_smearing_aggregate.h"
#include "meas/sources/srcfil.h"
#include "meas/sources/walfil_w.h"
#include "meas/sources/z2_src.h"
#include "meas/sources/zN_src.h"
#include "util/ferm/transf.h"
#include "util/ft/sftmom.h"

namespace {
using Prop = LatticePropagator;

// The tests call gausSmear, displace and stoutSmearLinks directly with the same numbers as these
// three groups, so a change here has to be made there too.
const std::string gauss = tag("SmearingParam", tag("wvf_kind", "GAUGE_INV_GAUSSIAN"), tag("wvf_param", 1.2),
                              tag("wvfIntPar", 4), tag("no_smear_dir", 3));
const std::string oneHop =
    tag("Displacement", tag("DisplacementType", "SIMPLE_DISPLACEMENT"), tag("disp_length", 1), tag("disp_dir", 1));
const std::string stout = tag("LinkSmearing", tag("LinkSmearingType", "STOUT_SMEAR"), tag("link_smear_num", 1),
                              tag("link_smear_fact", 0.1), tag("no_smear_dir", 3));
// j_decay is 0 while both smearings leave out direction 3, so a mix-up of the two settings would
// show in the comparison.
std::string shell(const std::string& order, bool flag)
{
  return tag("version", 3) + gauss + oneHop + stout + tag("j_decay", 0) + tag(order, flag ? "true" : "false");
}

// Takes the quark by value and smears that copy, so callers can go on using their field.
// Registration comes first because make looks the kind up in a factory.
template <class T> T smeared(T quark, const GaugeField& u, const std::string& kind, const std::string& elements)
{
  QuarkSinkSmearingEnv::registerAll();
  QuarkSourceSmearingEnv::registerAll();
  (*make<QuarkSourceSinkFactory<T>>(kind, elements, u))(quark);
  return quark;
}

// Walls, waves and noise are made without links, hence the empty default for u.
template <class T = Prop> T source(const std::string& kind, const std::string& elements, const GaugeField& u = {})
{
  QuarkSourceConstructionEnv::registerAll();
  return (*make<QuarkSourceConstructionFactory<T>>(kind, elements))(u);
}

TEST(Shell, SinkSmearsAndDisplacesAndTheSourceIsItsAdjoint)
{
  setLattice(4, 4, 4, 4);
  const GaugeField u = randomGauge();
  GaugeField fat = u;
  multi1d<bool> space(Nd);
  for (int mu = 0; mu < Nd; ++mu) space[mu] = mu < 3;
  stoutSmearLinks(fat, 1, 0.1, space);

  registerFor<Prop, LatticeStaggeredPropagator, LatticeFermion>([&]<class T>() {
    const T a = randomField<T>(), b = randomField<T>();
    const auto expectAdjoint = [&](const T& sink_of_b, const T& source_of_a) {
      // The bound is on a squared difference, so the two inner products agree to 1e-10.
      EXPECT_LT(toDouble(localNorm2(innerProduct(a, sink_of_b) - innerProduct(source_of_a, b))), 1e-20);
    };
    for (const bool flag : {true, false}) {
      // A single fermion is smeared first whatever the flag says. The adjoint reverses the order
      // of the steps: a sink that smears and then displaces belongs to a source that displaces and
      // then smears. That is why the source gets quark_smear_lastP = first and not flag.
      const bool first = flag || std::is_same_v<T, LatticeFermion>;
      T expected = first ? b : displace(fat, b, 1, 1);
      gausSmear(fat, expected, 1.2, 4, 3);
      if (first) expected = displace(fat, expected, 1, 1);
      const T sink = smeared(b, u, "SHELL_SINK", shell("quark_smear_firstP", flag));
      EXPECT_LT(maxDifference(sink, expected), 1e-13);
      expectAdjoint(sink, smeared(a, u, "SHELL_SOURCE", shell("quark_smear_lastP", first)));
    }
    const std::string point = tag("version", 2) + oneHop + stout + tag("j_decay", 3);
    expectAdjoint(smeared(b, u, "POINT_SINK", point), smeared(a, u, "POINT_SOURCE", point));
    return true;
  });
}

TEST(Shell, SourceIsASmearedPoint)
{
  setLattice(4, 4, 4, 4);
  const GaugeField u = randomGauge();
  registerFor<Prop, LatticeStaggeredPropagator>([&]<class T>() {
    for (const bool last : {true, false}) {
      const std::string elements = shell("quark_smear_lastP", last) + tag("t_srce", "1 3 2 3");
      // The shell source must equal a point at t_srce put through the source smearing of the same
      // name and elements.
      EXPECT_TRUE(sameBits(source<T>("SHELL_SOURCE", elements, u),
                           smeared(pointSource<T>(toArray({1, 3, 2, 3})), u, "SHELL_SOURCE", elements)));
    }
    return true;
  });
}

TEST(Shell, OldVersionsAreWrittenAsTheNewest)
{
  const std::string site = tag("t_srce", "1 3 2 3") + tag("j_decay", 3);
  // Version 1 has its displacement as two loose elements, which are written back as a group. Its
  // "false" for quark_smear_lastP is not taken over: the order is written as true.
  EXPECT_EQ(echoOf<ShellQuarkSourceConstEnv::Params>(tag("version", 1) + tag("disp_length", 1) + tag("disp_dir", 1) +
                                                     site + stout + gauss + tag("quark_smear_lastP", "false")),
            tag("Group", tag("version", 3), tag("SourceType", "SHELL_SOURCE"), gauss, oneHop, stout, site,
                tag("quark_smear_lastP", "true")));
  EXPECT_EQ(echoOf<ShellQuarkSinkSmearingEnv::Params>(tag("version", 2) + stout + oneHop + gauss),
            tag("Group", tag("version", 3), tag("SinkType", "SHELL_SINK"), gauss, oneHop, stout,
                tag("quark_smear_firstP", "true")));
}

const std::string v1 = tag("version", 1);
std::string slice(int j_decay, int t_source) { return tag("j_decay", j_decay) + tag("t_source", t_source); }
std::string fixed(int dir, int coord) { return tag("elem", tag("dir", dir), tag("coord", coord)); }

TEST(Walls, AreOneOnTheirSites)
{
  // Direction 1 alone has the extent 6, so slice 5 exists in no other direction and a mix-up of
  // directions would show.
  setLattice(4, 6, 4, 4);
  Prop columns;
  // Starts with random numbers to prove that walfil overwrites the whole field.
  LatticeFermion psi = randomField<LatticeFermion>();
  for (int c = 0; c < Nc; ++c)
    for (int s = 0; s < Ns; ++s) walfil(psi, 5, 1, c, s), FermToProp(psi, columns, c, s);
  EXPECT_EQ(maxDifference(source("WALL_SOURCE", v1 + slice(1, 5)), columns), 0);
  // The same condition given twice counts once.
  EXPECT_EQ(maxDifference(source("PARTIAL_WALL_SOURCE", v1 + tag("FixedDirs", fixed(1, 5), fixed(1, 5))), columns), 0);
  EXPECT_EQ(toDouble(norm2(columns)), 12 * 64);
  // Slices run from 0 to 5, so a source on slice 6 is zero.
  EXPECT_EQ(toDouble(norm2(source("WALL_SOURCE", v1 + slice(1, 6)))), 0);

  // With nothing fixed all 4 * 6 * 4 * 4 = 384 sites are filled. Fixing x[0] and x[3] leaves 6 * 4
  // = 24, and two different values for x[2] exclude each other and leave none.
  const std::pair<std::string, int> sites[] = {
      {"", 384}, {fixed(0, 1) + fixed(3, 2), 24}, {fixed(2, 0) + fixed(2, 1), 0}};
  for (const auto& [dirs, count] : sites)
    EXPECT_EQ(toDouble(norm2(source("PARTIAL_WALL_SOURCE", v1 + tag("FixedDirs", dirs)))), 12 * count);
  boxfil(psi, 2, 1);
  EXPECT_EQ(toDouble(norm2(psi)), 384);
  EXPECT_EQ(psi.elem(0).elem(1).elem(2).real(), 1);
}

TEST(MomentumSource, IsTheMeanPhaseOfItsClassTimesACosine)
{
  setLattice(4, 6, 8, 4);
  const std::pair<Coords, int> cases[] = {{{0, 0, 0, 0}, 3}, {{-2, 0, 1, 1}, 3}, {{1, 1, 2, -2}, 1}, {{3, 1, 2, 3}, 0}};
  for (const auto& [p, t] : cases) {
    multi1d<int> q(3);
    // Leaves out component t: for t = 1 the three are p[0], p[2] and p[3].
    for (int l = 0; l < 3; ++l) q[l] = p[l + (l >= t)];
    const SftMom phases(q[0] * q[0] + q[1] * q[1] + q[2] * q[2], true, t);
    // With equivalent momenta averaged, a class is found through its canonical member, so q has to
    // be brought to that form first.
    LatticeComplex wave = phases.phase(phases.momToNum(SftMom::canonicalOrder(q)));
    Layout::forEachSite([&, &p = p, t = t](int i, const Coords& x) {
      // Direction t has no part in the averaged phase and enters as a real cosine. With p[t] = 1
      // on four sites the factors are 1, 0, -1 and 0.
      wave.elem(i) = scalar(scalar(RScalar(std::cos(twopi * p[t] * x[t] / Layout::lattSize()[t])))) * wave.elem(i);
    });
    const std::string elements = v1 + tag("t_dir", t) + tag("mom", p[0], " ", p[1], " ", p[2], " ", p[3]);
    EXPECT_LT(maxDifference(source("MOMENTUM_VOLUME_SOURCE", elements), Prop(wave * Propagator(1.0))), 1e-14);
  }
}

// Fields of one real number, as the noise is drawn.
std::vector<LatticeReal> draws(int count)
{
  RNG::setrn(11);
  std::vector<LatticeReal> fields(count);
  for (LatticeReal& f : fields) random(f);
  RNG::setrn(11);
  return fields;
}
double at(const LatticeReal& f, int i) { return *numbersOf(f.elem(i)); }

// The next draw is that one.
void expectToStandAt(const LatticeReal& next)
{
  LatticeReal drawn;
  random(drawn);
  EXPECT_TRUE(sameBits(drawn, next));
  RNG::setrn(11);
}

TEST(Noise, IsDrawnInOneOrderOnEveryGrid)
{
  std::optional<std::array<double, 4>> first;
  onEveryGridOf({4, 4, 2, 4}, [&] {
    // The largest source takes 4 * 3 * 2 = 24 fields, and one more is needed to test where the
    // generator stands afterwards.
    const std::vector<LatticeReal> r = draws(25);
    LatticeFermion z2, sliced, zN, negative;
    LatticeStaggeredFermion staggered;
    z2_src(z2), expectToStandAt(r[24]);
    // A source on one slice draws as many numbers as one on the whole lattice, which keeps the
    // later draws in step.
    z2_src(sliced, 2, 1), expectToStandAt(r[24]);
    z2_src(staggered), expectToStandAt(r[6]);
    zN_src(zN, 5), expectToStandAt(r[12]);
    zN_src(negative, -3), expectToStandAt(r[12]);
    const Prop wall = source("RAND_Z2_WALL_SOURCE", v1 + slice(1, 2));
    expectToStandAt(r[2]);

    LatticeComplex eta;
    Layout::forEachSite([&](int i, const Coords& x) {
      const auto sign = [&](int k) { return at(r[k], i) > 0.5 ? 1.0 : -1.0; };
      for (int k = 0; k < 24; ++k) {
        ASSERT_EQ(numbersOf(z2.elem(i))[k], sign(k));
        ASSERT_EQ(numbersOf(sliced.elem(i))[k], x[1] == 2 ? sign(k) : 0);
        ASSERT_EQ(numbersOf(staggered.elem(i))[k % 6], sign(k % 6));
      }
      for (int k = 0; k < 12; ++k) {
        // One draw picks one of five phases: 0.5 gives int(2.5) = 2 and the angle 4 pi / 5. For N
        // = -3 rounding goes the other way, so 0.5 gives ceil(1.5) = 2 and the cosine of 4 pi / 3.
        // Number k belongs to spin k / 3 and colour k % 3.
        ASSERT_NEAR(zN.elem(i).elem(k / 3).elem(k % 3).imag(), std::sin(twopi / 5 * int(5 * at(r[k], i))), 1e-15);
        ASSERT_NEAR(negative.elem(i).elem(k / 3).elem(k % 3).real(), std::cos(twopi / 3 * std::ceil(3 * at(r[k], i))),
                    2e-15);
      }
      for (int k = 0; k < 2; ++k) numbersOf(eta.elem(i))[k] = x[1] == 2 ? sign(k) * 0x1.6a09e667f3bcdp-1 : 0;
    });
    EXPECT_EQ(maxDifference(wall, Prop(eta * Propagator(1.0))), 0);
    // The first grid sets the reference that the following ones must reproduce.
    if (!first) first = fingerprint(zN);
    EXPECT_EQ(fingerprint(zN), *first);
  });
}

TEST(DilutedNoise, AddsUpAndLeavesTheRandomNumbers)
{
  setLattice(4, 4, 6, 4);
  LatticeFermion whole;
  RNG::setrn(77);
  zN_src(whole, 4);
  // Moves the generator away from seed 77, so the check after the parts shows that they put back
  // the state they found.
  const std::vector<LatticeReal> r = draws(1);

  // The masks cover the directions 0, 2 and 3, as the slice is x[1] == 3. A size of 3 picks every
  // third site of direction 2, while the sizes 1 and -1 with entry 0 leave their directions whole.
  const auto part = [](const std::string& sites, const char* colors, const char* spins) {
    const std::string seed = tag("Seed", tag("elem", 77), tag("elem", 0), tag("elem", 0), tag("elem", 0));
    return source<LatticeFermion>("RAND_DILUTE_ZN_SOURCE", v1 + tag("ran_seed", seed) + tag("N", 4) + slice(1, 3) +
                                                               tag("spatial_mask_size", "1 3 -1") +
                                                               tag("spatial_mask", sites) + tag("color_mask", colors) +
                                                               tag("spin_mask", spins));
  };
  const std::string third = tag("elem", "0 1 0"), rest = tag("elem", "0 0 0") + tag("elem", "0 2 0");
  // Spin 3 is listed twice but must be added once: one colour times two spins of modulus 1 gives
  // the 2 expected below.
  const LatticeFermion one = part(third, "1", "0 3 3");
  // The parts split the slice without overlap: the two other colours for spins 0 and 3, then spins
  // 1 and 2, then the remaining sites. The last part has no colour and adds nothing.
  const LatticeFermion all = one + part(third, "0 2", "0 3") + part(third, "0 1 2", "1 2") +
                             part(rest, "0 1 2", "0 1 2 3") + part(rest, "", "0");
  expectToStandAt(r[0]);
  EXPECT_EQ(maxDifference(all, LatticeFermion(where(Layout::latticeCoordinate(1) == 3, whole, Fermion(zero)))), 0);
  Layout::forEachSite([&](int i, const Coords& x) {
    ASSERT_NEAR(*numbersOf(localNorm2(one.elem(i))), x[1] == 3 && x[2] % 3 == 1 ? 2 : 0, 1e-14);
  });
}

FATAL_TEST(Walls, Spin4, "invalid spin index")
{
  setLattice(4, 4, 4, 4);
  LatticeFermion psi;
  // Spins run from 0 to 3, so 4 is the first invalid index; the other arguments are in range.
  walfil(psi, 0, 3, 0, 4);
}
} // namespace
