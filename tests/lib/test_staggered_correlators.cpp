// Of the staggered correlators and loops, what no input file reaches.
#include "test_staggered.h"

#include "meas/inline/hadron_s/util_baryon_s.h"
#include "meas/inline/hadron_s/util_compute_meson_s.h"
#include "meas/smear/displace.h"
#include "meas/smear/fuzz_smear.h"
#include "meas/sources/srcfil.h"
#include "meas/staggered/baryon_s.h"
#include "meas/staggered/dilute_gauss_src_s.h"
#include "meas/staggered/ks_local_loops.h"
#include "meas/staggered/loops_s.h"
#include "meas/staggered/mesons_s.h"
#include "meas/staggered/stoch_var.h"
#include "meas/staggered/volume_source_s.h"
#include "util/ferm/antisymtensor.h"
#include "util/ferm/transf.h"
#include "util/ft/time_slices.h"

namespace {
// Gives one sum per slice orthogonal to dir, indexed by the coordinate and not by the distance
// from a source.
multi1d<Complex> bySlice(const LatticeComplex& f, int dir = 3) { return sumMulti(f, timeSlices(dir)); }

// The ASSERT leaves the function when the lengths differ, so the loop does not read past the end
// of b. The tolerance is absolute, and a failure prints its slice.
void expectNear(const multi1d<Complex>& a, const multi1d<Complex>& b, double tolerance = 1e-9)
{
  ASSERT_EQ(a.size(), b.size());
  for (int t = 0; t < a.size(); ++t) EXPECT_LT(std::sqrt(toDouble(localNorm2(a[t] - b[t]))), tolerance) << t;
}

// Bit mu of corner says whether to move in direction mu. Corner 5 = 1 + 4 gives the directions 0
// and 2 and so two orders, corner 15 gives 24. With links the orders differ, hence the mean.
Prop meanOverOrders(int corner, const Prop& src, const GaugeField& u, bool sym)
{
  std::vector<int> dirs;
  // The directions are collected in ascending order, from which next_permutation passes through
  // every order once before it returns false.
  for (int mu = 0; mu < Nd; ++mu)
    if (corner >> mu & 1) dirs.push_back(mu);
  Prop total = zero;
  int orders = 0;
  // The body runs before the test, so corner 0, which has no directions, counts one order and
  // returns src unchanged.
  do {
    Prop q = src;
    // With sym this is the mean of the forward and the backward step. Otherwise both terms are the
    // same and it is the forward step alone.
    for (const int mu : dirs) q = 0.5 * (displace(u, q, 1, mu) + displace(u, q, sym ? -1 : 1, mu));
    total += q, ++orders;
  } while (std::ranges::next_permutation(dirs).found);
  return total / double(orders);
}

TEST(CornerShift, IsTheMeanOverAllOrders)
{
  setLattice(4, 6, 4, 8);
  const GaugeField u = randomGauge(), one = unitGauge();
  const Prop src = noise<Prop>();
  EXPECT_EQ(toCoords(cornerVector(5)), (Coords{1, 0, 1, 0}));
  for (int corner = 0; corner < 16; ++corner)
    for (const bool gauge : {false, true})
      for (const bool sym : {false, true}) {
        // Shifts that ignore the gauge field are compared with covariant ones on unit links,
        // although u is passed in both cases.
        const Prop moved = staggered_pions(8, u, shiftOption(gauge, sym)).shift_deltaProp(cornerVector(corner), src);
        EXPECT_LT(maxDifference(moved, meanOverOrders(corner, src, gauge ? u : one, sym)), 1e-13);
      }
}

// The contractions are compared with an explicit sum over all colour indices, for different decay
// directions, boundaries and a source away from the origin.
TEST(Nucleon, TermByTerm)
{
  setLattice(4, 6, 4, 8);
  const Prop q[] = {noise<Prop>(), noise<Prop>(), noise<Prop>()};
  const auto contraction = [](const Prop& A, const Prop& B, const Prop& C) {
    const LatticeColorMatrix a = peekSpin(A, 0, 0), b = peekSpin(B, 0, 0), c = peekSpin(C, 0, 0);
    LatticeComplex L = zero;
    // The six base-3 digits of n are the colour indices: the lower three are i, the upper three j.
    // For n = 5, i is {2, 1, 0} and j is {0, 0, 0}. As n stays below 729, the last digit needs no
    // remainder.
    for (int n = 0; n < 27 * 27; ++n) {
      const int i[] = {n % 3, n / 3 % 3, n / 9 % 3}, j[] = {n / 27 % 3, n / 81 % 3, n / 243};
      lower_contract(L, a, b, c, i[2], j[2], i[0], j[0], i[1], j[1], antiSymTensor3d(i[0], i[1], i[2]),
                     antiSymTensor3d(j[0], j[1], j[2]));
    }
    return L;
  };
  // For three equal matrices the contraction is 6 times the determinant, hence the division in
  // det. The mixed form has a factor 6 instead, so three equal propagators would give it 36
  // determinants.
  const LatticeComplex mixed = 6 * contraction(q[0], q[1], q[2]), det = contraction(q[0], q[0], q[0]) / 6;
  const multi1d<int> t_source = toArray({1, 4, 3, 2});

  for (const auto& [dir, bc] : {std::pair{3, -1}, {3, 0}, {1, -1}}) {
    // It counts the odd coordinates within a slice. Where it is zero, the site is the even corner
    // of its cube, one site in eight.
    LatticeInteger odd = zero;
    for (int mu = 0; mu < Nd; ++mu)
      if (mu != dir) odd += Layout::latticeCoordinate(mu) % 2;
    const auto fromSource = [&, dir = dir, bc = bc](const LatticeComplex& f) {
      multi1d<Complex> sums = bySlice(f, dir);
      // With bc = -1 the slices before the source are reached across the boundary and change sign.
      // This must precede the rotation, as t is still the coordinate. For source slice 2 of 8,
      // slices 0 and 1 are negated and end up as entries 6 and 7.
      for (int t = 0; bc < 0 && t < t_source[dir]; ++t) sums[t] = -sums[t];
      std::rotate(sums.begin(), sums.begin() + t_source[dir], sums.end());
      return sums;
    };
    multi1d<Complex> barprop(Layout::lattSize()[dir]);
    baryon_s(q[0], q[1], q[2], barprop, t_source, dir, bc);
    expectNear(barprop, fromSource(where(odd == 0, mixed, LatticeComplex(zero))));
    baryon_local_s(q[0], barprop, t_source, dir, bc);
    expectNear(barprop, fromSource(where(odd == 0, det, LatticeComplex(zero))));
    // The form with one propagator sums over all sites of a slice, unlike the two above, which
    // keep the even corners only.
    baryon_s(q[0], barprop, t_source, dir, bc);
    expectNear(barprop, fromSource(det));
  }

  XMLBufferWriter out;
  // The written correlator is neither rotated to a source nor given a boundary sign, so it is
  // compared with the plain sums.
  ks_compute_baryon("det", q[0], out, 3, 8);
  XMLReader in(out);
  multi1d<Complex> written;
  read(in, "/det", written);
  expectNear(written, bySlice(det));
}

// The real parts 0, 1, 2 have mean 1 and squared deviations adding up to 2. Divided by 3 - 1 and
// then by 3 this is 1/3, whose root is the error. The imaginary parts are -2 times these, which
// gives 4/3.
TEST(StochVar, ErrorOfTheMean)
{
  multi2d<Complex> samples(3, 2);
  multi1d<Complex> ave(2);
  ave = zero;
  for (int i = 0; i < 3; ++i) {
    samples[i][0] = cmplx(Real(i), Real(-2 * i));
    samples[i][1] = cmplx(Real(0.1), Real(1e8 / 3)); // all alike: no root of a negative rounding error
    ave += samples[i];
  }
  multi1d<Real> re(2), im(2);
  // ave goes in as the sum of the samples and comes out as their mean.
  stoch_var(ave, samples, re, im, 2, 3);
  EXPECT_EQ(toDouble(imag(ave[0])), -2);
  EXPECT_NEAR(toDouble(re[0]), std::sqrt(1 / 3.0), 1e-15);
  EXPECT_NEAR(toDouble(im[0]), std::sqrt(4 / 3.0), 1e-15);
  // A NaN would fail this comparison too.
  EXPECT_NEAR(toDouble(re[1] + im[1]), 0, 1e-7);
}

// The members are initialised in the order of their declaration. u must stay first, because its
// initialiser sets the lattice that the solver, eta and psi need.
class Drivers : public testing::Test
{
protected:
  static GaugeField field() { return setLattice(4, 4, 4, 4), randomGauge(); }
  // Each solve starts from zero, so the reference does not depend on earlier ones.
  Quark solution(const Quark& chi) const
  {
    Quark psi = zero;
    (*solver)(psi, chi);
    return psi;
  }
  static multi1d<Complex> slices(XMLReader& in, const std::string& path)
  {
    multi1d<Complex> values;
    read(in, path, values);
    return values;
  }

  const GaugeField u = field();
  const StaggeredSolver solver = solverOf(asqtad(0.5), u);
  Quark eta, psi;
  XMLBufferWriter out;
};

// Each loop pairs one noise field with the solution for the other. The test repeats the draws of
// the driver and rebuilds every sample and both means.
TEST_F(Drivers, ConnectedCorrelatorCrossesTwoNoiseFields)
{
  // A sample has two sources, so this is the least number that overfills one block. If 8 columns
  // travel together, 5 samples give 10.
  const int samples = solver->columnsAtOnce() / 2 + 1;
  ks_local_loops_and_stoch_conn(solver, eta, psi, u, out, true, true, false, 4, 0.5, samples, 1e-12, 7, P_DILUTE_GAUSS,
                                1, 3);
  XMLReader in(out);
  EXPECT_EQ(in.count("/local_loops_s/Qprop_noise[n_count1 > 0 and n_count2 > 0]"), samples);

  // The seed is the 7 given to the driver. From here the noise has to be drawn in the same order,
  // two fields for each sample and nothing in between.
  RNG::setrn(7);
  using StagPhases::alpha;
  const LatticeInteger sign = -alpha(0) * alpha(1) * alpha(2) * alpha(3);
  multi1d<Complex> mean[2];
  for (int k = 0; k < samples; ++k) {
    Quark chi[] = {noise<Quark>(), noise<Quark>()};
    // Even samples keep the noise on checkerboard 0, odd ones on checkerboard 1.
    for (Quark& f : chi) f[rb[1 - k % 2]] = zero;
    for (int j = 0; j < 2; ++j) {
      const Quark moved = shiftDeltaPropCov(cornerVector(15), solution(chi[1 - j]), u, true);
      const LatticeComplex loop = sign * localInnerProduct(chi[j], moved);
      // The path has five zeros before the number, which suits one digit, so k has to stay below
      // 10.
      expectNear(slices(in, "//Meas00000" + std::to_string(k) + "/stoch_conn_corr" + std::to_string(j + 1)),
                 bySlice(loop));
      // The first sample assigns, as the arrays have no length before it; the later ones add to
      // it.
      k == 0 ? mean[j] = bySlice(loop / samples) : mean[j] += bySlice(loop / samples);
    }
    if (k == samples - 1) {
      // The driver leaves the first noise field of its last sample in eta.
      EXPECT_TRUE(sameBits(eta, chi[0]));
    }
  }
  expectNear(slices(in, "//Mean1/stoch_conn_corr1"), mean[0]);
  expectNear(slices(in, "//Mean2/stoch_conn_corr2"), mean[1]);
}

TEST_F(Drivers, LoopsWithTheirFlagsFromADocument)
{
  std::istringstream text("<propagator><param><use_gauge_invar_oper>true</use_gauge_invar_oper><use_sym_shift_oper>true"
                          "</use_sym_shift_oper><loop_checkpoint>true</loop_checkpoint></param></propagator>");
  XMLReader flags(text);
  // The number of nodes is in the name so that runs on different numbers of nodes do not write to
  // the same file.
  const std::string name = "staggered_loops." + std::to_string(Layout::numNodes()) + ".xml";
  XMLFileWriter file(name, true);
  ks_local_loops(solver, eta, psi, u, file, flags, 4, 0.5, 2, 1e-12, 7, Z2NOISE, 1, 3);
  file.close();
  XMLReader in(name);
  // After the call eta and psi still hold the second of the two samples, which is Meas000001.
  expectNear(slices(in, "/ks_local_loops/loop_one_cross_one/Meas000001/loop"), bySlice(localInnerProduct(eta, psi)));

  XMLFileWriter again(name, true);
  // The document passed here is the output of the first call, which does not contain the flags.
  EXPECT_THROW(ks_local_loops(solver, eta, psi, u, again, in, 4, 0.5, 2, 1e-12, 7, Z2NOISE, 1, 3), std::string);
  // The exception leaves a tag open, and it has to be closed before the file is.
  pop(again);
  again.close();
  if (Layout::primaryNode()) std::remove(name.c_str());
}

TEST_F(Drivers, SourcesThatAreNotCovariant)
{
  multi1d<Prop> local(8), fuzzed(8);
  // The links for smearing differ from those of the solver, so that a mix-up of the two would
  // change the result.
  const GaugeField u_smr = randomGauge();
  push(out, "all");
  build_basic_8_props(local, LOCAL_SRC, false, false, u, solver, out, 1e-12, 0.5, 3);
  build_basic_8_props(fuzzed, FUZZED_SRC, false, false, 1, u, u_smr, solver, out, 1e-12, 0.5, 3);

  Quark point = zero, spread, column;
  // Propagator 6 belongs to the corner with bits 1 and 2 set, since 6 = 2 + 4, and its source is
  // the point {0, 1, 1, 0}.
  srcfil(point, toArray({0, 1, 1, 0}), 2);
  fuzz_smear(u_smr, point, spread, 1, 3);
  PropToFerm(local[6], column, 2);
  EXPECT_LT(maxDifference(column, solution(point)), 1e-11);
  PropToFerm(fuzzed[6], column, 2);
  EXPECT_LT(maxDifference(column, solution(spread)), 1e-11);

  psi = zero;
  EXPECT_GT(compute_quark_propagator_s(psi, FUZZED_SRC, false, false, 1, u, u_smr, solver, out, 1e-12, 0.5, 3, 6, 2),
            9);
  EXPECT_LT(maxDifference(psi, column), 1e-11);
  // psi still holds the fuzzed solution here and serves as the guess, yet the result has to be
  // that of the point source.
  EXPECT_GT(compute_quark_propagator_s(psi, LOCAL_SRC, false, false, u, solver, out, 1e-12, 0.5, 3, 6, 2), 9);
  EXPECT_LT(maxDifference(psi, solution(point)), 1e-11);
  pop(out);
  EXPECT_EQ(XMLReader(out).count("/all/Qprop"), 6); // of corner 0 alone
}

// The corners of a hypercube in four dimensions are 0 to 15, so 16 is the first number refused.
FATAL_TEST(Corner, NoIndex, "src_index out of range 16") { cornerVector(16); }
// A corner vector holds only zeros and ones; the message gives the index and the value of the
// first other element.
FATAL_TEST(Corner, NoCorner, "Element 2 has value 2") { deltaToPropIndex(toArray({0, 1, 2, 0})); }
FATAL_TEST(Mesons, SevenPropagators, "It should be 8 but is 7")
{
  setLattice();
  staggered_scalars(8, unitGauge(), GAUGE_INVAR).compute(multi1d<Prop>(7), 3);
}
FATAL_TEST(Mesons, ThreeDirections, "wrong number of dimensions 3")
{
  setLattice();
  staggered_pions(8, GaugeField(3), GAUGE_INVAR);
}
FATAL_TEST(Mesons, OtherLength, "t_length 7 is not")
{
  setLattice();
  staggered_pions(7, unitGauge(), GAUGE_INVAR);
}
// The slices are 0 to 7, so a source equal to the extent is already outside.
FATAL_TEST(Mesons, SourceOffTheLattice, "t_source 8 is no time slice")
{
  setLattice(4, 4, 4, 8);
  XMLBufferWriter out;
  vector_meson(8, unitGauge(), GAUGE_INVAR).dump(8, out);
}
// The cast makes a value that the enumeration does not name, to reach the branch for unknown
// shifts.
FATAL_TEST(Mesons, UnknownShift, "Shift type 5 unsupported.")
{
  setLattice(4, 4, 4, 8);
  staggered_pion_singlet(8, unitGauge(), Stag_shift_option(5)).compute(noise<Prop>(), noise<Prop>(), 3);
}
// Only the element in the decay direction is wrong: 8 on an extent of 8.
FATAL_TEST(Nucleon, SourceOffTheLattice, "t_source names no slice")
{
  setLattice(4, 4, 4, 8);
  multi1d<Complex> barprop(8);
  baryon_s(noise<Prop>(), barprop, toArray({0, 0, 0, 8}), 3, 1);
}
FATAL_TEST(Loops, UnknownShift, "Shift type -1 unsupported.")
{
  setLattice(4, 4, 4, 8);
  non_local_scalar_loop(8, 1, unitGauge(), Stag_shift_option(-1)).compute(noise<Quark>(), noise<Quark>(), 0);
}
FATAL_TEST(Loops, UnknownNoise, "Wrong type of volume source")
{
  setLattice();
  Quark eta;
  int counter = 0;
  fill_volume_source(eta, VolSrc(13), 8, &counter, &counter, &counter, &counter, 1, 3);
}
// The guards compare flags alone, so these tests set no lattice. A local source does not allow
// covariant shifts.
FATAL_TEST(Guard, LocalSourceWithLinks, "Source type not gauge invariant.")
{
  check_qprop_source_compatability(LOCAL_SRC, true, false, COMPUTE_QPROP);
}
FATAL_TEST(Guard, FuzzedSinglet, "In compute_singlet_ps you used:")
{
  check_qprop_source_compatability(FUZZED_SRC, false, false, COMPUTE_SINGLET_PS);
}
FATAL_TEST(Guard, SymmetricWithoutLinks, "Symmetric shifts not implemented")
{
  check_qprop_source_compatability(LOCAL_SRC, false, true, COMPUTE_QPROP_FUZZED);
}
// The function flag decides here: a fuzzed source is refused by the variant that receives no
// smeared links.
FATAL_TEST(Guard, FuzzedWithoutItsLinks, "Somehow called no-fuzzing version")
{
  check_qprop_source_compatability(FUZZED_SRC, true, true, COMPUTE_QPROP);
}
// Source and function are both unknown, and the message has to cover the two.
FATAL_TEST(Guard, UnknownSource, "Unknown type of source inunknown function")
{
  check_qprop_source_compatability(stag_src_enum(3), false, false, func_flag(3));
}
FATAL_TEST(Corner, ThreeElements, "as opposed to 3") { deltaToPropIndex(multi1d<int>(3)); }
// Direction 2 exists on the lattice, but this class accepts 3 as the direction of decay and
// nothing else.
FATAL_TEST(Mesons, OtherTime, "pions_s: j_decay must be 3 for just now. It is 2")
{
  setLattice(4, 4, 4, 8);
  staggered_local_pion(8, unitGauge(), GAUGE_INVAR).compute(noise<Prop>(), noise<Prop>(), 2);
}
FATAL_TEST(Loops, ThreeDirections, "the gauge field has 3 directions")
{
  setLattice(4, 4, 4, 8);
  local_scalar_loop(8, 1, GaugeField(3), SYM_GAUGE_INVAR);
}
// Directions run from 0 to 3, so 4 is just beyond the last.
FATAL_TEST(Noise, NoDirection, "dimension out of bounds")
{
  setLattice(4, 4, 4, 8);
  Quark eta;
  gaussian_on_timeslice(eta, 0, 4);
}
// Colours run from 0 to 2, so 3 is the first that does not exist.
FATAL_TEST(Noise, NoColour, "there is no colour 3")
{
  setLattice(4, 4, 4, 8);
  Quark eta;
  gaussian_color_src(eta, 3);
}
} // namespace
