// Momentum projection: which momenta, their phases, and the transform against its definition.
#include "test_gauge.h"

#include "support/fatal_cases.h"
#include "util/ft/sftmom.h"
#include "util/ft/single_phase.h"

#include <complex>
#include <optional>
#include <vector>

namespace {
using std::complex;

// The tests check the momentum lists, phases and slice sums of SftMom against values worked out
// here without it. A row of projections becomes an SftMom through make, definition recomputes each
// listed phase site by site, and the sums from sft are compared with phase times field summed over
// the slice set. Further tests use plane waves, several fields in one call, and different node
// grids. The fixture sets the lattice once for the suite and reseeds the generator before each
// test, so that random fields do not depend on which tests ran before. The fatal cases set a
// lattice of their own.
class Momenta : public testing::Test
{
protected:
  static void SetUpTestSuite() { setLattice(); }
  void SetUp() override { RNG::setrn(11); }
};

// Needs at least one argument, because a C++ array cannot have length zero.
template <class... Int> multi1d<int> ints(Int... x)
{
  const int values[] = {x...};
  multi1d<int> a(sizeof...(x));
  std::copy(std::begin(values), std::end(values), a.begin());
  return a;
}
std::vector<int> list(const multi1d<int>& a) { return {a.begin(), a.begin() + a.size()}; }

complex<double> number(const Complex& z) { return {z.elem().elem().elem().real(), z.elem().elem().elem().imag()}; }
complex<double> number(const LatticeComplex& f, int i) { return number(Complex(f.elem(i))); }

TEST_F(Momenta, AreListedInOrder)
{
  const SftMom one(1, false, 3);
  // The first component changes fastest and the last slowest, so (0, 0, -1) leads and (0, 0, 1)
  // ends the list.
  const std::vector<std::vector<int>> expected = {{0, 0, -1}, {0, -1, 0}, {-1, 0, 0}, {0, 0, 0},
                                                  {1, 0, 0},  {0, 1, 0},  {0, 0, 1}};
  ASSERT_EQ(one.numMomenta(), 7);
  for (int k = 0; k < 7; ++k) {
    EXPECT_EQ(list(one.momentum(k)), expected[k]);
    EXPECT_EQ(one.momToNum(one.momentum(k)), k);
  }
  // (1, 1, 0) has square 2, above the limit of 1, so it has no number and the lookup gives -1.
  EXPECT_EQ(one.momToNum(ints(1, 1, 0)), -1);

  const SftMom four(4, true, 3);
  // Each class of momenta equal up to signs and permutations is listed by its member with
  // components that are not negative and do not increase. The list is not sorted by square: (2, 0,
  // 0) with 4 stands before (1, 1, 0) with 2.
  const std::vector<std::vector<int>> classes = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {1, 1, 0}, {1, 1, 1}};
  ASSERT_EQ(four.numMomenta(), 5);
  for (int k = 0; k < 5; ++k) EXPECT_EQ(list(four.momentum(k)), classes[k]);
  EXPECT_EQ(four.momToNum(ints(0, -1, 0)), 1);
  EXPECT_EQ(list(SftMom::canonicalOrder(ints(-2, 0, 1))), (std::vector<int>{2, 1, 0}));

  // Counts of integer vectors with square up to p2: for 2 these are 1 + 6 + 12 = 19, in the three
  // classes of squares 0, 1 and 2. A negative limit admits not even zero momentum.
  const int counts[][3] = {{-1, 0, 0}, {0, 1, 1}, {1, 7, 2}, {2, 19, 3}, {3, 27, 4}, {4, 33, 5}};
  for (const auto& [p2, all, averaged] : counts) {
    EXPECT_EQ(SftMom(p2, false, 3).numMomenta(), all);
    EXPECT_EQ(SftMom(p2, true, 3).numMomenta(), averaged);
  }
  // Without a decay direction momenta have four components, 1 + 8 = 9 of them up to square 1, and
  // the whole lattice is one slice.
  const SftMom whole(1, false, -1);
  EXPECT_EQ(whole.numMomenta(), 9);
  EXPECT_EQ(whole.numSlices(), 1);
  EXPECT_EQ(whole.momentum(0).size(), 4);
}

struct Projection
{
  int p2;
  std::vector<int> origin, offset;
  bool average;
  int j_decay;
};
// A j_decay of 4 or -1 singles out no direction, so those rows have offsets of four entries
// instead of three. Rows that average have a zero offset and an origin that is zero except along
// j_decay, such as the 5 in the fourth row, since SftMom refuses others.
const Projection projections[] = {{0, {0, 0, 0, 0}, {0, 0, 0}, false, 3},    {3, {0, 0, 0, 0}, {0, 0, 0}, false, 3},
                                  {3, {0, 0, 0, 0}, {0, 0, 0}, true, 3},     {5, {0, 0, 0, 5}, {0, 0, 0}, true, 3},
                                  {2, {3, 1, 5, 2}, {0, 0, 0}, false, 3},    {1, {3, 1, 5, 2}, {1, -2, 4}, false, 3},
                                  {2, {1, 0, 3, 0}, {0, 1, 0}, false, 0},    {2, {0, 0, 0, 0}, {0, 0, 0}, true, 1},
                                  {4, {0, 2, 0, 0}, {0, 0, 1}, false, 2},    {1, {1, 2, 3, 4}, {0, 0, 0, 1}, false, 4},
                                  {2, {0, 0, 0, 0}, {0, 0, 0, 0}, true, -1}, {-1, {0, 0, 0, 0}, {0, 0, 0}, false, 3}};

SftMom make(const Projection& p)
{
  multi1d<int> origin(p.origin.size()), offset(p.offset.size());
  std::copy(p.origin.begin(), p.origin.end(), origin.begin());
  std::copy(p.offset.begin(), p.offset.end(), offset.begin());
  return SftMom(p.p2, origin, offset, p.average, p.j_decay);
}

// exp(i theta) of a listed momentum, straight from its definition; classes by trying all momenta.
complex<double> definition(const Projection& projection, const multi1d<int>& p, const Coords& x)
{
  complex<double> sum = 0;
  int members = 0;
  // Components up to 3 suffice for the averaged rows: their largest p2 is 5, which allows at most
  // 2 in one component. Without averaging the reach of 0 leaves a single pass, which uses p
  // itself.
  const int n = p.size(), reach = projection.average ? 3 : 0;
  std::vector<int> q(n, -reach);
  for (int c = 0; c < n;) {
    multi1d<int> candidate(n);
    for (int d = 0; d < n; ++d) candidate[d] = projection.average ? q[d] : p[d];
    // p must be in canonical order when averaging, or no candidate would match and the mean would
    // divide by zero. For (1, 0, 0) six candidates match.
    if (!projection.average || list(SftMom::canonicalOrder(candidate)) == list(p)) {
      double theta = 0;
      // d advances only on the projected directions, so with j_decay 0 the first momentum
      // component belongs to mu = 1.
      for (int mu = 0, d = 0; mu < Nd; ++mu)
        if (mu != projection.j_decay)
          theta += twopi * candidate[d++] * (x[mu] - projection.origin[mu]) / Layout::lattSize()[mu];
      sum += std::polar(1.0, theta);
      ++members;
    }
    // Counts q up like an odometer: a component past reach returns to -reach and carries, so (3,
    // -3, -3) is followed by (-3, -2, -3). Once all have wrapped, c equals n and the outer loop
    // ends.
    for (c = 0; c < n && ++q[c] > reach; ++c) q[c] = -reach;
  }
  return sum / double(members);
}

TEST_F(Momenta, PhasesAndTransformFollowTheirDefinition)
{
  LatticeComplex f;
  gaussian(f);
  LatticeReal r;
  random(r);
  for (const Projection& projection : projections) {
    SCOPED_TRACE(testing::Message() << "p2 " << projection.p2 << " j_decay " << projection.j_decay);
    const SftMom phases = make(projection);
    const multi2d<Complex> sums = phases.sft(f), realSums = phases.sft(r);
    ASSERT_EQ(sums.rowCount(), phases.numMomenta());
    const bool sliced = projection.j_decay >= 0 && projection.j_decay < Nd;
    EXPECT_EQ(phases.numSlices(), sliced ? Layout::lattSize()[projection.j_decay] : 1);
    for (int k = 0; k < phases.numMomenta(); ++k) {
      const LatticeComplex& phase = phases.phase(k);
      double largest = 0;
      Layout::forEachSite([&](int i, const Coords& x) {
        largest = std::max(largest, std::abs(number(phase, i) - definition(projection, phases.momentum(k), x)));
      });
      EXPECT_LT(largest, 1e-13);

      // The direct sums use the phases just checked, so an error beyond rounding here lies in how
      // sft adds up, for complex and for real fields.
      const auto direct = sumMulti(phase * f, phases.sliceSet()), directReal = sumMulti(phase * r, phases.sliceSet());
      for (int t = 0; t < phases.numSlices(); ++t) {
        EXPECT_LT(std::abs(number(sums[k][t]) - number(direct[t])), 1e-12);
        EXPECT_LT(std::abs(number(realSums[k][t]) - number(directReal[t])), 1e-12);
      }
    }
  }
}

TEST_F(Momenta, APlaneWaveHasOneMomentum)
{
  const multi1d<int> source = ints(1, 2, 3, 4);
  const SftMom phases(3, source, false, 3);
  for (const multi1d<int>& p : {ints(0, 0, 0), ints(1, -1, 0), ints(-1, 1, 1)}) {
    // sft multiplies by the phase itself, so the wave must be the conjugate for the two to cancel
    // at its own momentum. There each site adds 1, which gives the number of sites in a slice; the
    // other momenta sum to zero.
    const LatticeComplex wave = conj(singlePhase(source, p, 3));
    const multi2d<Complex> sums = phases.sft(wave);
    const double slice = double(Layout::vol()) / Layout::lattSize()[3];
    for (int k = 0; k < phases.numMomenta(); ++k)
      for (int t = 0; t < phases.numSlices(); ++t)
        EXPECT_LT(std::abs(number(sums[k][t]) - (k == phases.momToNum(p) ? slice : 0.0)), 1e-11);
  }
  // At zero momentum the phase has to be exactly 1, not merely close to it.
  const LatticeComplex one = Real(1.0);
  EXPECT_TRUE(sameBits(singlePhase(source, ints(0, 0, 0), 2), one));
  EXPECT_TRUE(sameBits(SftMom(0, true, 3).phase(0), one));
}

TEST_F(Momenta, ManyFieldsAtOnceGiveTheSame)
{
  multi1d<LatticeComplex> f(5);
  for (int n = 0; n < f.size(); ++n) gaussian(f[n]);
  const SftMom phases(2, true, 3);
  const multi1d<multi2d<Complex>> together = phases.sft(f);
  for (int n = 0; n < f.size(); ++n) {
    const multi2d<Complex> alone = phases.sft(f[n]);
    // Compared without a tolerance: doing several fields together must not alter the result of
    // one.
    for (int k = 0; k < phases.numMomenta(); ++k)
      for (int t = 0; t < phases.numSlices(); ++t) EXPECT_EQ(number(together[n][k][t]), number(alone[k][t]));
  }
  EXPECT_EQ(phases.sft(multi1d<LatticeComplex>()).size(), 0);
}

TEST_F(Momenta, AreTheSameOnEveryNodeGrid)
{
  std::optional<std::vector<complex<double>>> first;
  onEveryNodeGrid([&] {
    LatticeComplex f;
    gaussian(f);
    std::vector<complex<double>> values;
    for (const int j_decay : {0, 3}) {
      const multi2d<Complex> sums = SftMom(2, false, j_decay).sft(f);
      for (int k = 0; k < sums.rowCount(); ++k)
        for (int t = 0; t < sums.rowLength(); ++t) values.push_back(number(sums[k][t]));
    }
    // The first grid supplies the reference for the later ones. A small tolerance remains, because
    // splitting the lattice differently changes the order in which the sums are rounded.
    if (!first) first = values;
    for (std::size_t k = 0; k < values.size(); ++k) EXPECT_LT(std::abs(values[k] - (*first)[k]), 1e-12);
  });
}

FATAL_TEST(Momenta, AveragingTakesNoOrigin, "SftMom: averaging not allowed with non-zero offset")
{
  setLattice(4, 4, 4, 8);
  // An origin along j_decay drops out of the phase, so this one is allowed; the next has a 1 in a
  // projected direction.
  SftMom(1, ints(0, 0, 0, 3), true, 3);
  SftMom(1, ints(0, 1, 0, 3), true, 3);
}
FATAL_TEST(Momenta, AveragingTakesNoOffset, "SftMom: averaging not allowed with non-zero offset")
{
  setLattice(4, 4, 4, 8);
  SftMom(1, ints(0, 0, 0, 0), ints(0, 0, 1), true, 3);
}
FATAL_TEST(Momenta, APhaseNeedsADecayDirection, "singlePhase: j_decay out of bounds")
{
  setLattice(4, 4, 4, 8);
  // SftMom takes 4 to mean no decay direction, but singlePhase insists on one of 0 to 3.
  singlePhase(ints(0, 0, 0, 0), ints(0, 0, 0), 4);
}
FATAL_TEST(Momenta, APhaseNeedsAWholeSource, "singlePhase: t_srce not of size = 4")
{
  setLattice(4, 4, 4, 8);
  singlePhase(ints(0, 0, 0), ints(0, 0, 0), 3);
}
FATAL_TEST(Momenta, APhaseNeedsAWholeMomentum, "singlePhase: mom not of size = 3")
{
  setLattice(4, 4, 4, 8);
  singlePhase(ints(0, 0, 0, 0), ints(0, 0, 0, 0), 3);
}
} // namespace
