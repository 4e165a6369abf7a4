// Gaussian smearing, fuzzing, and the displacements by derivatives, gamma matrices and tastes.
#include "test_smearing.h"

#include "actions/boson/operator/klein_gord.h"
#include "meas/smear/displace.h"
#include "meas/smear/fuzz_smear.h"
#include "meas/smear/gaus_smear.h"
#include "meas/smear/quark_displacement_aggregate.h"
#include "meas/smear/quark_fields.h"
#include "util/ferm/staggered_operators_s.h"

namespace {
using Prop = LatticePropagator;

// Transports chi along mu by length links. A positive length fetches u(x) chi(x+mu) once per step,
// a negative one adj(u(x-mu)) chi(x-mu), and zero returns chi as it came. At most one of the two
// loops runs.
template <class T> T hop(const GaugeField& u, T chi, int length, int mu)
{
  for (; length > 0; --length) chi = u[mu] * T(shift(chi, FORWARD, mu));
  // The link belongs to the site behind, so it is multiplied on before the shift; afterwards it
  // would be the link of the wrong site.
  for (; length < 0; ++length) chi = shift(T(adj(u[mu]) * chi), BACKWARD, mu);
  return chi;
}

// Adds both neighbours minus twice the centre for each axis except dir. A dir that is no axis,
// such as -1 or 4, leaves none out.
template <class T> T laplacian(const GaugeField& u, const T& chi, int dir)
{
  T sum = zero;
  for (int mu = 0; mu < Nd; ++mu)
    if (mu != dir) sum += hop(u, chi, 1, mu) + hop(u, chi, -1, mu) - 2.0 * chi;
  return sum;
}

template <class T> void expectGaussianSteps(const GaugeField& u, T chi, int dir)
{
  T expected = chi;
  for (int step = 0; step < 3; ++step) expected += 1.1 * 1.1 / 12 * laplacian(u, expected, dir);
  gausSmear(u, chi, 1.1, 3, dir);
  EXPECT_LT(maxDifference(chi, expected), 1e-13) << "no_smear_dir " << dir;
}

TEST(Gaussian, IsStepsOfTheLaplacian)
{
  setLattice(4, 6, 4, 8);
  const GaugeField u = randomGauge();
  registerForQuarks([&]<class T>() {
    const T chi = randomField<T>();
    for (const int dir : {3, 0, -1}) expectGaussianSteps(u, chi, dir);

    T result;
    // The 0.7 enters as it is, not squared, and the 4 excludes no axis, so all four take part.
    klein_gord(u, chi, result, 0.7, 4);
    EXPECT_LT(maxDifference(result, T(0.7 * chi - laplacian(u, chi, 4))), 1e-13);

    result = chi;
    // Neither a zero width nor zero steps may touch a single bit. With zero steps the factor
    // width^2 / (4 * steps) would even divide by zero.
    gausSmear(u, result, 0.0, 5, 3);
    gausSmear(u, result, 2.0, 0, 3);
    EXPECT_TRUE(sameBits(result, chi));
    return true;
  });
}

// Inner sites move to their neighbours' cells and back, also beside faces with other nodes.
TEST(Gaussian, StepsInPlaceOnEveryGrid)
{
  onEveryGridOf({4, 4, 12, 12}, [&] {
    const GaugeField u = randomGauge();
    for (const int dir : {3, 0, 4}) expectGaussianSteps(u, randomField<LatticeFermion>(), dir);
  });
}

// What is zero is skipped: a node must follow the others in that, and nothing else may be lost.
TEST(Gaussian, FindsLoneNumbersOnEveryGrid)
{
  // Lives outside the lambda so that the first grid sets the reference, which the other grids must
  // then meet exactly and not just within a tolerance.
  std::optional<std::array<double, 4>> first;
  onEveryGridOf({4, 4, 6, 4}, [&] {
    const GaugeField u = randomGauge();
    Prop chi = zero;
    // Places 19 numbers on 19 different sites, each in another slot of the propagator. For n = 7
    // the site is (3,1,2,3) and the value 8. The value is n + 1 so that n = 0 is not lost among
    // the zeros, and a negative index means that another node holds the site.
    for (int n = 0; n < 19; ++n)
      if (const int i = Layout::localIndex({n % 4, n % 3, n % 5, n % 2 * 3}); i >= 0)
        numbersOf(chi.elem(i))[(n * 101 + 7) % numbers<PropagatorOf<double>>] = n + 1;
    for (const int dir : {3, 1}) expectGaussianSteps(u, chi, dir);
    gausSmear(u, chi, 1.5, 6, 3);
    if (!first) first = fingerprint(chi);
    EXPECT_EQ(fingerprint(chi), *first);
  });
}

TEST(Gaussian, IsHermitianAndDampsWavesOfTheUnitField)
{
  setLattice(8, 8, 6, 4); // slices too large to go together
  const GaugeField u = randomGauge();
  const auto smeared = [](const GaugeField& links, LatticeFermion chi) {
    gausSmear(links, chi, 2.0, 20, 3);
    return chi;
  };
  const auto a = randomField<LatticeFermion>(), b = randomField<LatticeFermion>();
  // The squared modulus is compared, so 1e-22 allows the two inner products to differ by about
  // 1e-11.
  EXPECT_LT(toDouble(localNorm2(innerProduct(a, smeared(u, b)) - innerProduct(smeared(u, a), b))), 1e-22);

  // Each momentum is a multiple of 2 pi over its extent, so that the wave closes around the
  // lattice. The one along axis 3 must have no effect, since that axis is not smeared.
  const double p[] = {twopi / 8, 0, 2 * twopi / 6, twopi / 4};
  LatticeFermion wave = zero;
  Layout::forEachSite([&](int i, const Coords& x) {
    const double angle = p[0] * x[0] + p[2] * x[2] + p[3] * x[3];
    wave.elem(i).elem(2).elem(1) = RComplex<double>(std::cos(angle), std::sin(angle));
  });
  // A step multiplies the wave by 1 + width^2 / (4 * steps) * (sum of 2 cos p - 2). Axis 1 has p =
  // 0 and adds nothing, which leaves the -4 of two axes. Here that is 1 + 0.05 * (1.414 - 1 - 4) =
  // 0.8207, and 20 steps leave about 0.019 of the wave.
  const double damping = std::pow(1 + 4.0 / 80 * (2 * std::cos(p[0]) + 2 * std::cos(p[2]) - 4), 20);
  EXPECT_LT(maxDifference(smeared(unitGauge(), wave), LatticeFermion(damping * wave)), 1e-14);
}

TEST(Fuzzing, SumsBothSidesOfEveryAxis)
{
  setLattice(4, 6, 4, 4);
  const GaugeField u = randomGauge();
  const auto chi = randomField<LatticeStaggeredFermion>();
  for (const auto& [length, dir] : {std::pair{2, 3}, {-1, 4}, {0, 0}}) {
    // The output starts as a copy of chi, so a result that is added to it instead of replacing it
    // would be found.
    LatticeStaggeredFermion psi = chi, expected = zero;
    fuzz_smear(u, chi, psi, length, dir);
    for (int mu = 0; mu < Nd; ++mu)
      if (mu != dir) expected += hop(u, chi, length, mu) + hop(u, chi, -length, mu);
    EXPECT_LT(maxDifference(psi, expected), 1e-13);
  }
}

// Builds the displacement by its registered name from XML, as an input file would, and applies it
// to its own copy of the quark. The registration is repeated at each call, so it has to bear that.
template <class T>
T displaced(T quark, const GaugeField& u, const std::string& kind, const std::string& elements, PlusMinus isign = PLUS)
{
  QuarkDisplacementEnv::registerAll();
  (*make<QuarkDisplacementFactory<T>>(kind, tag("version", 1) + tag("DisplacementType", kind) + elements))(quark, u,
                                                                                                           isign);
  return quark;
}
std::string deriv(int dir, int length) { return tag("deriv_dir", dir) + tag("deriv_length", length); }

// Forward minus backward transport, without a factor 1/2. A negative length therefore flips the
// sign, and length 0 gives zero.
template <class T> T nabla(const GaugeField& u, const T& F, int mu, int length = 1)
{
  return hop(u, F, length, mu) - hop(u, F, -length, mu);
}

TEST(Derivatives, AreDifferencesOfTransports)
{
  setLattice(8, 4, 4, 4);
  const GaugeField u = randomGauge();
  const Prop F = randomField<Prop>();
  for (const int length : {1, -1, 2, -7, 0})
    EXPECT_LT(maxDifference(rightNabla(F, u, 0, length), nabla(u, F, 0, length)), 1e-13);
  const auto S = randomField<LatticeStaggeredPropagator>();
  // MINUS has to act like a reversed length, hence the -1 on the right.
  EXPECT_LT(maxDifference(displaced(S, u, "NABLA-DERIV", deriv(3, 1), MINUS), nabla(u, S, 3, -1)), 1e-13);
}

// From a point, the two orders of two hops reach four sites: |D|^2 + |B|^2 = 2 * 2 * 4 |F|^2, whatever the links.
TEST(Derivatives, OfAPointShareAFixedNorm)
{
  setLattice(8, 4, 6, 4);
  const GaugeField u = randomGauge();
  Prop F = zero;
  // The unit matrix in spin and colour has norm 4 * 3 = 12. Unitary links keep it, and extents
  // above 2 keep the sites one step ahead and one step behind apart.
  if (const int i = Layout::localIndex({1, 2, 3, 0}); i >= 0) F.elem(i) = Propagator(1.0).elem();
  for (int k = 0; k < 3; ++k)
    EXPECT_NEAR(
        toDouble(norm2(displaced(F, u, "D-DERIV", deriv(k, 1))) + norm2(displaced(F, u, "B-DERIV", deriv(k, 1)))),
        16 * 12, 1e-11);
}

// Each kind is built here from the three parts of its name.
TEST(Derivatives, AreWhatTheirNamesSay)
{
  setLattice(4, 4, 4, 2);
  const GaugeField u = randomGauge();
  const LatticeColorMatrix g = randomSU3();
  const GaugeField ug = transformed(u, g);
  const Prop F = randomField<Prop>();
  std::map<std::string, std::array<Prop, 3>> H;
  for (int k = 0; k < 3; ++k) {
    // i and j follow k cyclically: k = 0 takes 1 and 2, k = 2 takes 0 and 1. The link products
    // differ by path, so the order of the two derivatives matters, and B is what remains of that
    // difference.
    const int i = (k + 1) % 3, j = (k + 2) % 3;
    const Prop ij = nabla(u, nabla(u, F, i), j), ji = nabla(u, nabla(u, F, j), i);
    H["NABLA"][k] = nabla(u, F, k), H["D"][k] = ij + ji, H["B"][k] = ij - ji;
  }

  std::istringstream names("xNABLA_ xD_ xB_ PIONxNABLA_T1 A0xNABLA_T1 A0_2xNABLA_T1 RHOxNABLA_A1 RHOxNABLA_T1 "
                           "RHOxNABLA_T2 A1xNABLA_A1 A1xNABLA_T2 A1xNABLA_E B1xNABLA_T1 A0_2xD_T2 A1xD_A2 A1xD_E "
                           "A1xD_T1 A1xD_T2 B1xD_A2 B1xD_E B1xD_T1 B1xD_T2 RHOxD_A2 RHOxD_T1 RHOxD_T2 PIONxD_T2 "
                           "PIONxB_T1 RHOxB_T1 RHOxB_T2 A1xB_A1 A1xB_T1 A1xB_T2");
  int count = 0;
  for (std::string name; names >> name; ++count) {
    SCOPED_TRACE(name);
    // The irrep starts after the last underscore, because a meson may hold one itself:
    // A0_2xNABLA_T1 splits into A0_2, NABLA and T1. For xNABLA_ both meson and irrep are empty and
    // the kind is just NABLA-DERIV.
    const std::size_t x = name.find('x'), last = name.rfind('_');
    const std::string meson = name.substr(0, x), derivative = name.substr(x + 1, last - x - 1),
                      irrep = name.substr(last + 1), kind = (meson.empty() ? derivative : name) + "-DERIV";
    // The shift binds after the remainder, so i = 0, 1, 2 select Gamma 1, 2 and 4. Indices past 2
    // wrap around, which lets the callers write k + 1 and k + 2.
    const auto term = [&](int i, int j) -> Prop { return Gamma(1 << i % 3) * H[derivative][j % 3]; };
    // The component changes with the place in the list, so inserting a name changes which ones are
    // tested. E has two components, the others three.
    const int k = count % (irrep == "E" ? 2 : 3);

    Prop expected = H[derivative][k];
    if (meson == "RHO" || meson == "A1" || meson == "B1") {
      if (irrep[0] == 'A') expected = term(0, 0) + term(1, 1) + term(2, 2);
      if (irrep == "E") expected = term(k, k) - term(k + 1, k + 1);
      // The sign is plus for T1 with D and for T2 with NABLA or B, and minus otherwise: D is
      // symmetric under exchange of its two axes and swaps the roles.
      const double sign = (irrep == "T1") == (derivative == "D") ? 1 : -1;
      if (irrep[0] == 'T') expected = term(k + 1, k + 2) + sign * term(k + 2, k + 1);
    }
    // This factor must come before the next one. B1 and PIONxD_T2 take both, and Gamma(8) and
    // Gamma(15) anticommute, so the other order would flip the sign.
    if (meson == "PION" || meson == "A1" || meson == "B1") expected = Gamma(15) * expected;
    if (meson == "A0_2" || meson == "B1" || name == "PIONxD_T2") expected = Gamma(8) * expected;

    // The A kinds sum over all directions and so get a length but no direction.
    const std::string elements = irrep[0] == 'A' ? tag("deriv_length", 1) : deriv(k, 1);
    EXPECT_LT(maxDifference(displaced(F, u, kind, elements), expected), 1e-12);
    // MINUS flips each derivative. One flip shows in NABLA, while the two in D and B cancel. The
    // rotated fields check at the same time that the result transforms with g like a quark.
    const double reversed = derivative == "NABLA" ? -1 : 1;
    EXPECT_LT(maxDifference(displaced(Prop(g * F), ug, kind, elements, MINUS), Prop(reversed * (g * expected))), 1e-12);
  }
  // Guards against a loop that ends early and passes with too few names.
  EXPECT_EQ(count, 32);
}

TEST(GammaInsertion, MultipliesFromTheLeft)
{
  setLattice(4, 4, 4, 2);
  const GaugeField u = unitGauge();
  const Prop F = randomField<Prop>();
  const auto psi = randomField<LatticeFermion>();
  for (const int n : {0, 6, 15}) {
    // MINUS must make no difference here, as nothing is transported.
    EXPECT_TRUE(sameBits(displaced(F, u, "GAMMA_INSERTION", tag("gamma", n), MINUS), Prop(Gamma(n) * F)));
    EXPECT_TRUE(sameBits(displaced(psi, u, "GAMMA_INSERTION", tag("gamma", n)), LatticeFermion(Gamma(n) * psi)));
  }
}

TEST(TasteOperators, AreNamedByTheirKinds)
{
  using namespace StaggeredFlavorOperators;
  setLattice(4, 4, 4, 4);
  const GaugeField u = randomGauge();
  const LatticeColorMatrix g = randomSU3();
  const Quark F = randomField<Quark>();
  Quark expected = F;
  // Runs the operator on rotated quark and links and expects the rotated result. It sees expected
  // by reference, so each line below must fill that before calling.
  const auto check = [&](const std::string& taste, const std::string& elements) {
    const Quark moved = displaced(Quark(g * F), transformed(u, g), taste + "_STAG_FLAV", elements, MINUS);
    EXPECT_LT(maxDifference(moved, Quark(g * expected)), 1e-12) << taste;
  };
  check("SCALAR", "");
  FlavorVector(expected, F, u, 2), check("VECTOR", tag("mu", 2));
  FlavorAxialVector(expected, F, u, 1), check("AXIAL_VECTOR", tag("mu", 1));
  FlavorTensor(expected, F, u, 3, 1), check("TENSOR", tag("mu", 3) + tag("nu", 1));
  FlavorPseudoScalar(expected, F, u), check("PSEUDO_SCALAR", "");

  // Directions run from 0 to 3; one value just past either end has to be refused.
  EXPECT_THROW(displaced(F, u, "VECTOR_STAG_FLAV", tag("mu", 4)), std::string);
  EXPECT_THROW(displaced(F, u, "TENSOR_STAG_FLAV", tag("mu", 0) + tag("nu", -1)), std::string);
}

FATAL_TEST(Derivatives, StaggeredDirection, "displacement: invalid direction: dir=-1")
{
  setLattice(4, 4, 4, 4);
  displaced(LatticeStaggeredPropagator(zero), unitGauge(), "NABLA-DERIV", deriv(-1, 1));
}
} // namespace
