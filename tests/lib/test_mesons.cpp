// Mesons and currents of random quarks against their formulas.
#include "test_hadron_spectrum.h"

#include "meas/hadron/curcor2_w.h"
#include "meas/hadron/mesons2_w.h"

namespace {
// Runs mesons2 under the tag mesons and returns its output as a reader, so the paths in the tests
// begin with /out/mesons.
XMLReader mesons(const LatticePropagator& S1, const LatticePropagator& S2, const SftMom& phases, int t0)
{
  return written([&](XMLWriter& xml) { mesons2(S1, S2, phases, t0, xml, "mesons"); });
}

// The expected value at each site before any momentum sum: gamma n S1 gamma n traced with the
// adjoint of gamma5 S2 gamma5, which is the antiquark line. Spelling it out keeps the expectation
// independent of mesons2.
LatticeComplex meson(const LatticePropagator& S1, const LatticePropagator& S2, int n)
{
  const LatticePropagator antiquark = Gamma(15) * S2 * Gamma(15), quark = Gamma(n) * S1 * Gamma(n);
  return trace(adj(antiquark) * quark);
}

TEST(Mesons, AreTheTracesOfTheirGammas)
{
  struct Case
  {
    int dir, t0;
  };
  // Direction 3 has eight slices, so t0 = 7 makes every entry but the first wrap round the
  // lattice. Direction 1 checks that the decay need not run along time.
  for (const auto& [dir, t0] : {Case{3, 0}, Case{3, 7}, Case{1, 2}}) {
    setLattice();
    const LatticePropagator S1 = randomQuark(), S2 = randomQuark();
    const multi1d<int> origin = site(5, 1, 2, 3);
    // The momenta of square up to 2 in the three directions other than dir number 1 + 6 + 12 = 19.
    // The origin enters the phases, so phaseSum must get the same one.
    const SftMom phases(2, origin, false, dir);
    XMLReader out = mesons(S1, S2, phases, t0);
    ASSERT_EQ(out.count("/out/mesons/elem"), 16);
    ASSERT_EQ(out.count("/out/mesons/elem[1]/momenta/elem"), 19);
    for (int n = 0; n < 16; ++n) {
      const LatticeComplex expected = meson(S1, S2, n);
      // The list is symmetric about zero, so 0 and 18 are opposite momenta and 9 is the zero
      // momentum.
      for (int k : {0, 4, 9, 18})
        expectNear(correlator(out, "/out/mesons", n, k, "mesprop"),
                   phaseSum(expected, phases.momentum(k), origin, dir, t0), 1e-9);
    }
    multi1d<int> p;
    // XPath counts from 1, so elem[4] is n = 3 and elem[19] is k = 18. Ending on (0, 1, 1) rather
    // than (1, 1, 0) shows that the last component runs slowest.
    read(out, "/out/mesons/elem[4]/momenta/elem[19]/sink_mom", p);
    EXPECT_EQ(std::vector<int>(p.begin(), p.end()), (std::vector<int>{0, 1, 1}));
    // The reader is moved away here, so this has to be its last use in the loop.
    EXPECT_EQ(valueAt<int>(std::move(out), "/out/mesons/elem[4]/gamma_value"), 3);
  }
}

// For n = 15 and equal quarks both factors are X = gamma5 S gamma5, and trace(adj(X) X) is the
// norm of X. Since gamma5 is unitary, that is the norm of S.
TEST(Mesons, HaveTheNormOfOneQuarkForGamma15)
{
  setLattice();
  const LatticePropagator S = randomQuark();
  const SftMom phases(0, false, 3);
  XMLReader out = mesons(S, S, phases, 5);
  const auto norm = sumMulti(localNorm2(S), phases.sliceSet());
  Numbers expected;
  // Output starts at the source slice: with t0 = 5, entry 0 is slice 5 and entry 3 is slice 0.
  for (int t = 0; t < 8; ++t) expected.push_back(toDouble(norm[(t + 5) % 8]));
  expectNear(correlator(out, "/out/mesons", 15, 0, "mesprop"), expected, 1e-8);
}

// Conjugating the trace swaps the roles of S1 and S2. The signs from moving gamma5 past gamma n,
// or from its adjoint, occur twice and cancel, while the conjugated phase belongs to -p.
TEST(Mesons, OfExchangedQuarksAreConjugateAtOppositeMomentum)
{
  setLattice();
  const LatticePropagator S1 = randomQuark(), S2 = randomQuark();
  const SftMom phases(1, site(1, 2, 3, 4), false, 3);
  XMLReader out = mesons(S1, S2, phases, 2), exchanged = mesons(S2, S1, phases, 2);
  for (int n = 0; n < 16; ++n)
    for (int k = 0; k < 7; ++k) { // the momenta are listed from -p to p
      Numbers expected = correlator(out, "/out/mesons", n, k, "mesprop");
      for (Number& z : expected) z = std::conj(z);
      // Seven momenta have a square up to 1, so k and 6 - k are opposite: 0 pairs with 6, and 3,
      // the zero momentum, with itself.
      expectNear(correlator(exchanged, "/out/mesons", n, 6 - k, "mesprop"), expected, 1e-10);
    }
}

// --- Currents ---

XMLReader currents(const multi1d<LatticeColorMatrix>& u, const LatticePropagator& S1, const LatticePropagator& S2,
                   const SftMom& phases, int t0, int no_vec_cur)
{
  return written([&](XMLWriter& xml) { curcor2(u, S1, S2, phases, t0, no_vec_cur, xml, "currents"); });
}

using Rows = std::vector<std::vector<double>>;
// Collects one row per current, in the order of the output; a row holds one number per time slice.
Rows rows(XMLReader& out, const std::string& kind)
{
  Rows rows;
  const std::string array = "/out/currents/" + std::string(kind == "axial" ? "Axial" : "Vector") + "_currents/elem";
  for (int i = 1; i <= out.count(array); ++i) {
    multi1d<double> row;
    read(out, array + "[" + std::to_string(i) + "]/" + kind + "_current", row);
    rows.emplace_back(row.begin(), row.end());
  }
  return rows;
}
TEST(Currents, AreTheirFormulas)
{
  setLattice();
  const auto u = randomGauge();
  const LatticePropagator S = randomQuark(), S2 = randomQuark(), A = Gamma(15) * S2 * Gamma(15);
  for (const int jd : {3, 0}) {
    const int t0 = 3;
    const SftMom phases(0, false, jd);
    // Sums over the slices across jd and rotates the result so that entry 0 is slice t0, the order
    // in which curcor2 writes.
    const auto slices = [&](const LatticeReal& f) {
      const auto sums = sumMulti(f, phases.sliceSet());
      std::vector<double> row;
      for (int t = 0; t < sums.size(); ++t) row.push_back(toDouble(sums[(t + t0) % sums.size()]));
      return row;
    };
    Rows split, whole, local4, local;
    for (int mu = 0; mu < Nd; ++mu) {
      if (mu == jd) continue;
      const int g = 1 << mu;
      // The neighbour's propagator is carried back to x by the link, which makes T a product at
      // one site. TA is the same for the antiquark.
      const LatticePropagator T = u[mu] * shift(S, FORWARD, mu) * Gamma(g), gT = Gamma(g) * T;
      const LatticePropagator TA = u[mu] * shift(A, FORWARD, mu) * Gamma(g), gTA = Gamma(g) * TA;
      split.push_back(slices(0.5 * real(trace(adj(A) * gT) + trace(adj(gTA) * S))));
      // Beyond the terms of split this has the two without a gamma at the sink, the Wilson part of
      // the current.
      whole.push_back(
          slices(0.5 * real(trace(adj(A) * gT) - trace(adj(A) * T) + trace(adj(TA) * S) + trace(adj(gTA) * S))));
      // The shift binds tighter than the exclusive or: for jd = 3 and mu = 0 the index is 1 ^ 8 =
      // 9, the product of both gammas.
      local4.push_back(slices(-real(trace(adj(A) * LatticePropagator(Gamma(g ^ 1 << jd) * S * Gamma(g))))));
      local.push_back(slices(real(trace(adj(A) * LatticePropagator(Gamma(g) * S * Gamma(g))))));
    }
    for (const int no_vec_cur : {2, 3, 4}) {
      XMLReader out = currents(u, S, S2, phases, t0, no_vec_cur);
      const Rows vector = rows(out, "vector");
      ASSERT_EQ(vector.size(), 3u * no_vec_cur);
      const Rows* const kinds[] = {&split, &whole, &local4, &local};
      // Rows come in blocks of three directions per kind: i = 7 is kind 2, local4, and its second
      // direction.
      for (int i = 0; i < 3 * no_vec_cur; ++i) expectNear(vector[i], (*kinds[i / 3])[i % 3], 1e-9);

      // Clearing bit jd of 15 gives, up to a sign, gamma5 times gamma jd: 7 for jd = 3 and 14 for
      // jd = 0.
      const int g = 15 ^ 1 << jd;
      const LatticePropagator T = Gamma(g) * (u[jd] * shift(S, FORWARD, jd)) * Gamma(15);
      const LatticePropagator TA = Gamma(g) * (u[jd] * shift(A, FORWARD, jd)) * Gamma(15);
      const Rows axial = rows(out, "axial");
      ASSERT_EQ(axial.size(), 2u);
      expectNear(axial[0], slices(-0.5 * real(trace(adj(A) * T) - trace(adj(TA) * S))), 1e-9);
      expectNear(axial[1], slices(-real(trace(adj(A) * LatticePropagator(Gamma(g) * S * Gamma(15))))), 1e-9);
    }
  }
}

// The mesons hold no link, so transforming the quarks suffices. The currents between neighbours
// are invariant only if the links are transformed along with them.
TEST(MesonsAndCurrents, AreGaugeInvariant)
{
  setLattice();
  const auto u = randomGauge();
  const LatticePropagator S1 = randomQuark(), S2 = randomQuark();
  const SftMom phases(1, false, 3);
  const GaugeTransformation transformed;
  XMLReader a = mesons(S1, S2, phases, 0), b = mesons(transformed(S1), transformed(S2), phases, 0);
  for (int n : {0, 5, 8, 15})
    for (int k : {0, 3})
      expectNear(correlator(b, "/out/mesons", n, k, "mesprop"), correlator(a, "/out/mesons", n, k, "mesprop"), 1e-9);

  XMLReader c = currents(u, S1, S2, phases, 0, 4);
  XMLReader d = currents(transformed(u), transformed(S1), transformed(S2), phases, 0, 4);
  for (const std::string kind : {"vector", "axial"}) {
    const Rows expected = rows(c, kind), found = rows(d, kind);
    for (std::size_t i = 0; i < expected.size(); ++i) expectNear(found[i], expected[i], 1e-9);
  }
}

// The tests call this with 1 and 5, the nearest numbers outside the permitted range of 2 to 4.
void currentsOfKinds(int no_vec_cur)
{
  setLattice();
  const LatticePropagator S = randomQuark();
  currents(randomGauge(), S, S, SftMom(0, false, 3), 0, no_vec_cur);
}
FATAL_TEST(Currents, TooFewKinds, "no_vec_cur must be 2 or 3 or 4") { currentsOfKinds(1); }
FATAL_TEST(Currents, TooManyKinds, "no_vec_cur must be 2 or 3 or 4") { currentsOfKinds(5); }
} // namespace
