// Baryons of random quarks against the formulas of their diquarks.
#include "test_hadron_spectrum.h"

#include "meas/hadron/barhqlq_w.h"
#include "meas/hadron/barspinmat_w.h"
#include "meas/hadron/baryon_2pt_w.h"
#include "meas/seqsource/baryon_spinmat_funcmap_w.h"

using namespace BaryonSpinMats;

namespace {
// --- Spin matrices ---

struct Part
{
  // One term of a spin matrix: a complex factor times Gamma(gamma). The number is read in binary,
  // with bits 0 to 3 for the four gamma matrices in ascending order, so 8 is the fourth alone and
  // 5 = 1 + 4 is the first times the third.
  Number factor;
  int gamma;
};
SpinMatrix combination(const std::vector<Part>& parts)
{
  SpinMatrix M = zero;
  for (const auto& [factor, n] : parts)
    M += cmplx(Real(factor.real()), Real(factor.imag())) * (Gamma(n) * SpinMatrix(1.0));
  return M;
}

TEST(BaryonSpinMatrices, AreCombinationsOfGammasAlsoByName)
{
  constexpr Number i{0, 1};
  struct Case
  {
    const char* name;
    SpinMatrix found;
    std::vector<Part> expected;
  };
  const Case cases[] = {
      {"C", C(), {{1, 10}}},
      {"Cg5", Cg5(), {{1, 5}}},
      {"Cg5g4", Cg5g4(), {{-1, 13}}},
      {"Cg4gk(1)", Cg4gk(1), {{1, 3}}},
      {"Cg4gk(2)", Cg4gk(2), {{1, 0}}},
      {"Cg4gk(3)", Cg4gk(3), {{1, 6}}},
      {"Cgk(1)", Cgk(1), {{1, 11}}},
      {"Cgk(2)", Cgk(2), {{1, 8}}},
      {"Cgk(3)", Cgk(3), {{1, 14}}},
      {"NR", NR(), {{.5, 0}, {.5, 8}}},
      {"Tunpol", Tunpol(), {{.5, 0}, {.5, 8}}},
      {"Cg5NR", Cg5NR(), {{.5, 5}, {.5, 13}}},
      {"CgkNR(1)", CgkNR(1), {{.5, 3}, {.5, 11}}},
      {"CgkNR(2)", CgkNR(2), {{.5, 0}, {.5, 8}}},
      {"CgkNR(3)", CgkNR(3), {{.5, 6}, {.5, 14}}},
      {"CNR", CNR(), {{.5, 2}, {.5, 10}}},
      {"NRnegPar", NRnegPar(), {{.5, 0}, {-.5, 8}}},
      {"TunpolNegPar", TunpolNegPar(), {{.5, 0}, {-.5, 8}}},
      {"Cg5NRnegPar", Cg5NRnegPar(), {{.5, 5}, {-.5, 13}}},
      {"Cgm", Cgm(), {{-.5, 8}, {.5 * i, 11}}},
      {"Cg4m", Cg4m(), {{.5, 0}, {-.5 * i, 3}}},
      {"CgmNR", CgmNR(), {{-.25, 0}, {.25 * i, 3}, {-.25, 8}, {.25 * i, 11}}},
      {"Tpol", Tpol(), {{-.5 * i, 3}, {-.5 * i, 11}}},
      {"Tmixed", Tmixed(), {{.5, 0}, {.5, 8}, {-.5 * i, 3}, {-.5 * i, 11}}},
      {"TpolNegPar", TpolNegPar(), {{.5 * i, 3}, {-.5 * i, 11}}},
      {"TmixedNegPar", TmixedNegPar(), {{.5, 0}, {-.5, 8}, {-.5 * i, 3}, {.5 * i, 11}}},
  };
  BaryonSpinMatrixEnv::registerAll();
  for (const auto& [call, found, expected] : cases) {
    // The difference has to be exactly zero. All factors are plus or minus a power of two, or i
    // times one, so no rounding enters.
    EXPECT_EQ(toDouble(localNorm2(found - combination(expected))), 0) << call;

    // Splits a label such as "Cgk(2)" into the registered name "Cgk" and the number 2, since stoi
    // stops at the closing bracket. A label without a bracket keeps its whole text as the name and
    // gets k = 0.
    const std::string text = call, name = text.substr(0, text.find('('));
    const int k = name == text ? 0 : std::stoi(text.substr(name.size() + 1));
    XMLReader group = written([k](XMLWriter& xml) { write(xml, "k", k); });
    const SpinMatrix named = BaryonSpinMatrixMap::Instance().callFunction(name, group, "/out");
    EXPECT_EQ(toDouble(localNorm2(found - named)), 0) << call;
  }
}
// CgkNR reports the bad direction under the name Cgk.
FATAL_TEST(BaryonSpinMatrices, DirectionZero, "Cgk: invalid k=0") { CgkNR(0); }
FATAL_TEST(BaryonSpinMatrices, DirectionFour, "Cg4gk: invalid k=4") { Cg4gk(4); }

// --- Contractions ---

LatticeComplex direct(const SpinMatrix& T, const LatticePropagator& q, const LatticePropagator& D)
{
  // The spin of the diquark is closed in a trace of its own, so that T sees the spin of q alone.
  // Only colour ties the two together.
  return trace(T * traceColor(q * traceSpin(D)));
}
LatticeComplex exchange(const SpinMatrix& T, const LatticePropagator& q, const LatticePropagator& D)
{
  // Here spin runs from q through the diquark before it meets T, in one single trace.
  return trace(T * traceColor(q * D));
}
LatticePropagator diquark(const LatticePropagator& x, const SpinMatrix& Cg, const LatticePropagator& y)
{
  // Cg stands at the outer spin of x and at the inner spin of y, and the contraction joins the
  // colours of both into the one index pair that the third quark closes.
  return quarkContract13(x * Cg, Cg * y);
}

using Kernel = LatticeComplex(const LatticePropagator& q1, const LatticePropagator& q2, const SpinMatrix& T,
                              const SpinMatrix& Cg);
LatticeComplex sigma(const LatticePropagator& q1, const LatticePropagator& q2, const SpinMatrix& T,
                     const SpinMatrix& Cg)
{
  const LatticePropagator D = diquark(q1, Cg, q2);
  return direct(T, q2, D) + exchange(T, q2, D);
}
LatticeComplex xi(const LatticePropagator& q1, const LatticePropagator& q2, const SpinMatrix& T, const SpinMatrix& Cg)
{
  const LatticePropagator D = diquark(q1, Cg, q2);
  return direct(T, q1, D) + exchange(T, q1, D);
}
LatticeComplex lambdaNaive(const LatticePropagator& q1, const LatticePropagator& q2, const SpinMatrix& T,
                           const SpinMatrix& Cg)
{
  return direct(T, q1, diquark(q2, Cg, q2));
}
LatticeComplex lambda(const LatticePropagator& q1, const LatticePropagator& q2, const SpinMatrix& T,
                      const SpinMatrix& Cg)
{
  const LatticePropagator D = diquark(q2, Cg, q2);
  // The diquark of two q2 leaves q1 over, directly and by exchange. The last term is the other
  // exchange, where q1 sits in the diquark and q2 is left.
  return direct(T, q1, D) + exchange(T, q1, D) + exchange(T, q2, diquark(q2, Cg, q1));
}
LatticeComplex sigmast(const LatticePropagator& q1, const LatticePropagator& q2, const SpinMatrix& T,
                       const SpinMatrix& Cg)
{
  const LatticePropagator D1 = diquark(q1, Cg, q2), D2 = diquark(q2, Cg, q1), D3 = diquark(q2, Cg, q2);
  // Every term counts twice except the direct one with q1 left over, which stands outside the
  // bracket.
  return 2.0 * (direct(T, q2, D1) + exchange(T, q2, D1) + exchange(T, q2, D2) + exchange(T, q1, D3)) +
         direct(T, q1, D3);
}

struct Pair
{
  Kernel *found, *formula;
};
const Pair kernels[] = {{Baryon2PtContractions::sigma2pt, sigma},
                        {Baryon2PtContractions::xi2pt, xi},
                        {Baryon2PtContractions::lambdaNaive2pt, lambdaNaive},
                        {Baryon2PtContractions::lambda2pt, lambda},
                        {Baryon2PtContractions::sigmast2pt, sigmast}};

SpinMatrix randomSpinMatrix(double seed)
{
  SpinMatrix M;
  // Fixed numbers without any symmetry, which depend on the seed alone. They are the same in every
  // run and on every node.
  for (int k = 0; k < numbers<SpinMatrixOf<double>>; ++k) numbersOf(M.elem())[k] = std::sin(seed + 1.7 * k * k);
  return M;
}

TEST(Baryons, AreTheTracesOfTheirDiquarks)
{
  setLattice();
  const LatticePropagator q1 = randomQuark(), q2 = randomQuark();
  const SpinMatrix T = randomSpinMatrix(1), Cg = randomSpinMatrix(2);
  for (const auto& [found, formula] : kernels) {
    // Arbitrary matrices T and Cg keep terms from cancelling or agreeing by symmetry, as they
    // might with the physical pair on the next line. Equal quarks are tried last.
    EXPECT_LT(maxDifference(found(q1, q2, T, Cg), formula(q1, q2, T, Cg)), 1e-9);
    EXPECT_LT(maxDifference(found(q1, q2, Tmixed(), Cg5()), formula(q1, q2, Tmixed(), Cg5())), 1e-10);
    EXPECT_LT(maxDifference(found(q2, q2, T, Cg), formula(q2, q2, T, Cg)), 1e-9);
  }
}

TEST(Baryons, HaveTheSameBitsOnAnyNodes)
{
  std::array<double, 4> first{};
  onEveryNodeGrid([&] {
    const auto print = fingerprint(Baryon2PtContractions::sigmast2pt(randomQuark(), randomQuark(), Tmixed(), Cgm()));
    // A first entry of 0 means that no grid has been run yet. The first grid sets the reference,
    // and all later ones have to give the same fingerprint.
    if (first[0] == 0) first = print;
    EXPECT_EQ(print, first);
  });
}

struct Entry
{
  Kernel* formula;
  SpinMatrix T, Cg;
  double factor = 1;
};
// The order is part of the test: entry b is compared with element b of the output, so a new baryon
// must go to its place there. The factor 4 belongs to the one entry with CgmNR.
std::vector<Entry> spectrum()
{
  return {{sigma, Tmixed(), Cg5()},       {lambda, Tmixed(), Cg5()},   {sigmast, Tmixed(), Cgm()},
          {sigma, Tmixed(), Cg5g4()},     {lambda, Tmixed(), Cg5g4()}, {sigmast, Tmixed(), Cg4m()},
          {sigma, Tmixed(), Cg5NR()},     {lambda, Tmixed(), Cg5NR()}, {sigmast, Tmixed(), CgmNR(), 4},
          {sigma, Tunpol(), Cg5()},       {sigma, Tunpol(), Cg5g4()},  {sigma, Tunpol(), Cg5NR()},
          {lambdaNaive, Tunpol(), Cg5()}, {xi, Tunpol(), Cg5()},       {lambdaNaive, Tunpol(), Cg5()},
          {xi, Tmixed(), Cg5()}};
}

XMLReader baryons(const LatticePropagator& q1, const LatticePropagator& q2, const SftMom& phases, int t0, int bc_spec,
                  bool time_rev)
{
  return written([&](XMLWriter& xml) { barhqlq(q1, q2, phases, t0, bc_spec, time_rev, xml, "baryons"); });
}

TEST(Baryons, AreWrittenFromTheSourceOn)
{
  setLattice();
  const LatticePropagator q1 = randomQuark(), q2 = randomQuark();
  // The quarks for the time-reversed correlators: each is multiplied by Gamma(7), the product of
  // the three spatial matrices, on both sides, with a minus sign.
  const LatticePropagator r1 = -(Gamma(7) * q1 * Gamma(7)), r2 = -(Gamma(7) * q2 * Gamma(7));
  const multi1d<int> origin = site(1, 2, 3, 4);
  const SftMom phases(1, origin, false, 3);
  const std::vector<Entry> entries = spectrum();
  // The source time t0 = 5 differs from the time 4 of the origin, so taking one for the other
  // would show.
  const int Lt = 8, t0 = 5, k = 2;

  // By entry, in lattice order.
  std::vector<Numbers> forward, reversed;
  for (const auto& [formula, T, Cg, factor] : entries) {
    const auto sums = [&](const LatticePropagator& a, const LatticePropagator& b) {
      return phaseSum(factor * formula(a, b, T, Cg), phases.momentum(k), origin, 3, 0);
    };
    forward.push_back(sums(q1, q2));
    reversed.push_back(sums(r1, r2));
  }

  struct Case
  {
    int bc_spec;
    // Averaging with the reversed correlator is expected only if time_rev is set and bc_spec is 1
    // or -1. With 0 or 2 the flag has no effect on the result.
    bool time_rev, averaged;
  };
  for (const auto& [bc_spec, time_rev, averaged] : {Case{-1, false, false}, Case{-1, true, true}, Case{1, true, true},
                                                    Case{0, true, false}, Case{2, true, false}}) {
    XMLReader out = baryons(q1, q2, phases, t0, bc_spec, time_rev);
    ASSERT_EQ(out.count("/out/baryons/elem"), 16);
    for (int b = 0; b < 16; ++b) {
      // Times are counted from the source: with t0 = 5 and Lt = 8, time 5 goes to place 0 and time
      // 4 to place 7. The forward part that wrapped around, t < 5, changes sign if bc_spec is
      // negative.
      Numbers expected(Lt);
      for (int t = 0; t < Lt; ++t)
        expected[(t - t0 + Lt) % Lt] = bc_spec < 0 && t < t0 ? -forward[b][t] : forward[b][t];
      if (averaged)
        for (int t = 0; t < Lt; ++t) {
          // The reversed correlator runs backward from the source, so time 4 goes to place 1 and
          // time 7 to place 6. Here the wrapped times are those with t > 5, and they take the
          // minus sign for a negative bc_spec.
          Number& z = expected[(t0 - t + Lt) % Lt];
          z = 0.5 * (bc_spec < 0 && t > t0 ? z - reversed[b][t] : z + reversed[b][t]);
        }
      SCOPED_TRACE(testing::Message() << "baryon " << b << ", boundary " << bc_spec);
      expectNear(correlator(out, "/out/baryons", b, k, "barprop"), expected, 1e-7);
    }
  }
}

TEST(Baryons, AreGaugeInvariant)
{
  setLattice();
  const LatticePropagator q1 = randomQuark(), q2 = randomQuark();
  const SftMom phases(0, false, 3);
  // One transformation serves both quarks. With two different ones the colour contractions would
  // not be invariant.
  const GaugeTransformation transformed;
  XMLReader a = baryons(q1, q2, phases, 0, 1, false),
            b = baryons(transformed(q1), transformed(q2), phases, 0, 1, false);
  for (int n = 0; n < 16; ++n)
    expectNear(correlator(b, "/out/baryons", n, 0, "barprop"), correlator(a, "/out/baryons", n, 0, "barprop"), 1e-7);
}
} // namespace
