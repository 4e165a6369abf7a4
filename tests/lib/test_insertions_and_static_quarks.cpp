// What the library offers for spectra and no input file reaches: insertions on fermions, and whole static quarks.
#include "test_hadron_spectrum.h"

#include "handle.h"
#include "meas/hadron/barQll_w.h"
#include "meas/hadron/mesQlPOT_w.h"
#include "meas/hadron/no_spin_insertion.h"
#include "meas/hadron/spin_insertion_aggregate.h"
#include "util/ferm/transf.h"

namespace {
// T picks the factory, for fermions or for propagators. Registration has to come before
// createObject, and the Handle frees the insertion once the result is made.
template <class T> T inserted(const std::string& kind, int gamma, const T& quark)
{
  SpinInsertionEnv::registerAll();
  XMLReader xml = written([&](XMLWriter& xml) { write(xml, "gamma", gamma); });
  return (*Handle<SpinInsertion<T>>(SpinInsertionFactory<T>::Instance().createObject(kind, xml, "/out")))(quark);
}

LatticeFermion columnOf(const LatticePropagator& S)
{
  // Both sides of a comparison must take the same column, here colour 1 and spin 2.
  LatticeFermion psi;
  PropToFerm(S, psi, 1, 2);
  return psi;
}

TEST(SpinInsertions, TreatAFermionAsAColumn)
{
  setLattice(4, 4, 4, 4);
  const LatticePropagator S = randomQuark();
  const LatticeFermion psi = columnOf(S);
  // A gamma matrix from the left acts on the row spin alone, so it makes no difference whether the
  // column is taken before or after; the results agree exactly.
  for (int n = 0; n < 16; ++n)
    EXPECT_EQ(maxDifference(inserted("GAMMA_INSERTION", n, psi), columnOf(inserted("LEFT_GAMMA_INSERTION", n, S))), 0);
  EXPECT_TRUE(sameBits(inserted("NONE", 5, psi), psi));
  // A fermion has no second spin index on which a matrix from the right could act.
  EXPECT_THROW(inserted("RIGHT_GAMMA_INSERTION", 5, psi), std::string);
  EXPECT_THROW(inserted("GAMMA_INSERTION", -1, psi), std::string);
}

TEST(SpinInsertions, NoneWritesItsName)
{
  XMLReader xml = written([](XMLWriter& xml) { NoSpinInsertionEnv::Params().writeXML(xml, "Insertion"); });
  std::string kind;
  read(xml, "/out/Insertion/SpinInsertionType", kind);
  EXPECT_EQ(kind, "NONE");
}

// Q(x) - U(x - t)^+ Q(x - t) is the point source, but for the step around the lattice.
TEST(StaticQuarks, SolveTheirEquation)
{
  setLattice();
  const GaugeField u = randomGauge();
  for (const int t0 : {0, 3, 7}) {
    LatticeColorMatrix Q, source = zero;
    HeavyQuarkProp(Q, u, site(5, 1, 4, t0), 8);
    // The index is negative on a process that does not hold the site, so only its owner sets the
    // unit matrix.
    if (const int i = Layout::localIndex({5, 1, 4, t0}); i >= 0) source.elem(i) = ColorMatrix(1.0).elem();
    const LatticeColorMatrix step = shift(adj(u[3]) * Q, BACKWARD, 3), nothing = zero;
    // The mask drops what the shift brings from the last slice to slice 0. For t0 = 3 the equation
    // then demands zero on slices 0 to 2, the unit matrix at the source and products of adjoint
    // links after it.
    const LatticeColorMatrix expected = source + where(Layout::latticeCoordinate(3) > 0, step, nothing);
    EXPECT_LT(maxDifference(Q, expected), 1e-14) << t0;
  }
}

TEST(StaticQuarks, OneLightQuarkStandsForBoth)
{
  setLattice(4, 4, 4, 4);
  const GaugeField u = randomGauge();
  // The copy has the same content, so the form with two quarks must repeat the numbers of the
  // other exactly.
  const LatticePropagator S = randomQuark(), copy = S;
  const SftMom phases(0, true, 3);
  XMLReader xml = written([&](XMLWriter& xml) {
    Qll(u, S, site(1, 2, 3, 1), phases, xml, "one");
    Qll(u, S, copy, site(1, 2, 3, 1), phases, xml, "two");
  });
  EXPECT_EQ(correlator(xml, "/out/one/SigmaQz"), correlator(xml, "/out/two/SigmaQz"));
}

TEST(StaticQuarks, SpinTransposeLeavesTheColours)
{
  setLattice(4, 4, 4, 4);
  const LatticePropagator S = randomQuark();
  LatticePropagator T;
  SpinTranspose(S, T);
  // With Ns = 4, n = 6 compares T(1, 2) with S(2, 1). Equal bits mean that the colour matrix
  // inside was not transposed.
  for (int n = 0; n < Ns * Ns; ++n)
    EXPECT_TRUE(
        sameBits(LatticeColorMatrix(peekSpin(T, n / Ns, n % Ns)), LatticeColorMatrix(peekSpin(S, n % Ns, n / Ns))));
}
} // namespace
