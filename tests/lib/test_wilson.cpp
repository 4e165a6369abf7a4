// The Wilson hopping term and matrix against their formulas, symmetries and closed forms.
#include "test_wilson.h"

#include "actions/ferm/linop/mdagm_linop.h"
#include "actions/ferm/linop/wilson_linop.h"

#include <complex>
#include <numbers>

namespace {
constexpr PlusMinus bothSigns[] = {PLUS, MINUS};

std::complex<double> number(const Complex& z) { return {toDouble(real(z)), toDouble(imag(z))}; }

// The definition, one direction after the other; weight multiplies the hops of each direction.
LatticeFermion hoppingFormula(const GaugeField& u, const LatticeFermion& psi, PlusMinus isign,
                              const std::array<double, 4>& weight = {1, 1, 1, 1})
{
  LatticeFermion chi = zero;
  for (int mu = 0; mu < Nd; ++mu) {
    // Gamma counts by bits, so 1 << mu picks gamma_mu. With PLUS the forward hop carries 1 -
    // gamma_mu and the backward hop 1 + gamma_mu; MINUS exchanges them.
    const LatticeFermion gpsi = double(isign) * (Gamma(1 << mu) * psi);
    // The backward term is multiplied by the adjoint link first and shifted afterwards, so that
    // the spinor at x - mu meets the link at x - mu.
    chi += weight[mu] * (u[mu] * shift(psi - gpsi, FORWARD, mu) + shift(adj(u[mu]) * (psi + gpsi), BACKWARD, mu));
  }
  return chi;
}

class Wilson : public testing::Test
{
protected:
  // Set for each test and not once for the suite, because some tests leave another lattice behind.
  void SetUp() override
  {
    setLattice(4, 4, 6, 8);
    RNG::setrn(11);
  }
};

TEST_F(Wilson, HoppingTermIsItsFormulaOnOneCheckerboard)
{
  GaugeField u(Nd); // no SU(3): nothing may rely on it
  for (auto& link : u) gaussian(link);
  // old fills the target with known numbers, so a write to the wrong checkerboard shows in the
  // bits.
  const LatticeFermion psi = randomFermion(), old = randomFermion();
  const WrenWilsonDslash D(stateOf(u));
  for (const PlusMinus isign : bothSigns) {
    const LatticeFermion expected = hoppingFormula(u, psi, isign);
    for (int cb = 0; cb < 2; ++cb) {
      LatticeFermion chi = old, psi2 = psi;
      D.apply(chi, psi, isign, cb);
      EXPECT_LT(maxDifference(chi, expected, rb[cb]), 1e-12);
      EXPECT_TRUE(sameBits(chi, old, rb[1 - cb]));

      // Source and target may be one field: the sites written have parity cb, and the hops read
      // from the other parity.
      D.apply(psi2, psi2, isign, cb);
      EXPECT_TRUE(sameBits(psi2, chi, rb[cb]));

      // The form with coefficients sets chi to 2.5 old - 0.3 D psi on cb, whatever chi held
      // before.
      D.apply(chi, 2.5, old, -0.3, psi, isign, cb);
      EXPECT_LT(maxDifference(chi, LatticeFermion(2.5 * old - 0.3 * expected), rb[cb]), 1e-12);
    }
  }
}

// Extents that leave no interior, groups of sites that the vectors do not fill, and an odd extent.
TEST_F(Wilson, HoppingTermOnSmallAndOddLattices)
{
  // At extent 2 the forward and the backward neighbour are the same site. At extent 3 the step
  // from 2 around to 0 joins two sites of the same parity, so hops no longer just connect opposite
  // checkerboards.
  const Coords lattices[] = {{2, 2, 2, 8}, {2, 4, 6, 8}, {6, 6, 6, 8}, {4, 3, 2, 8}};
  for (const Coords& L : lattices) {
    setLattice(L[0], L[1], L[2], L[3]);
    const GaugeField u = randomGauge();
    const LatticeFermion psi = randomFermion();
    LatticeFermion chi;
    WrenWilsonDslash(stateOf(u))(chi, psi, PLUS);
    EXPECT_LT(maxDifference(chi, hoppingFormula(u, psi, PLUS)), 1e-12);
  }
}

TEST_F(Wilson, MinusIsTheAdjoint)
{
  const State state = stateOf(randomGauge(), -1);
  const LatticeFermion chi = randomFermion(), psi = randomFermion();
  // By the definition of the adjoint, (chi, M psi) = (M^dag chi, psi), with MINUS as M^dag. The
  // products run over the operator's own subset, since a preconditioned one leaves the other sites
  // unset.
  const auto check = [&](const LinearOperator<LatticeFermion>& M) {
    LatticeFermion Mpsi, Mchi;
    M(Mpsi, psi, PLUS);
    M(Mchi, chi, MINUS);
    const OrderedSubset& s = M.subset();
    EXPECT_LT(std::abs(number(innerProduct(chi, Mpsi, s)) - number(innerProduct(Mchi, psi, s))), 1e-9);
  };
  check(WrenWilsonDslash(state));
  check(UnprecWilsonLinOp(state, 0.1));
  check(EvenOddPrecWilsonLinOp(state, 0.1));
  check(lgherm<LatticeFermion>(new UnprecWilsonLinOp(state, 0.1))); // Hermitian: both signs are one
  check(MdagMLinOp<LatticeFermion>(new EvenOddPrecWilsonLinOp(state, 0.1)));
}

// M exp(ipx) w = (4 + m - sum cos p + i sum gamma sin p) exp(ipx) w
TEST_F(Wilson, PlaneWavesOfTheFreeField)
{
  const double mass = 0.3;
  GaugeField u(Nd);
  u = 1.0;
  const UnprecWilsonLinOp M(stateOf(u), mass);
  // On extents 4, 4, 6, 8 these give p = pi/2, 0, 2 pi/3 and 3 pi/4. The cosines 0, 1, -0.5 and
  // -0.707 add up to -0.207, so diagonal ends at 4.3 + 0.207 = 4.507.
  const int momentum[] = {1, 0, 2, 3};
  LatticeReal px = zero;
  double p[4], diagonal = 4 + mass;
  for (int mu = 0; mu < Nd; ++mu) {
    p[mu] = 2 * std::numbers::pi * momentum[mu] / Layout::lattSize()[mu];
    px += p[mu] * Layout::latticeCoordinate(mu);
    diagonal -= std::cos(p[mu]);
  }
  LatticeFermion wave = zero;
  // Spins 0 to 3 get the colours 0, 1, 2, 0 and the amplitudes 1 to 4, so that mixed up spins or
  // colours would change the result.
  for (int s = 0; s < Ns; ++s) {
    const LatticeColorVector one = [&] {
      LatticeColorVector v = zero;
      pokeColor(v, LatticeComplex(double(s + 1) * cmplx(cos(px), sin(px))), s % Nc);
      return v;
    }();
    pokeSpin(wave, one, s);
  }
  LatticeFermion expected = diagonal * wave, chi;
  for (int mu = 0; mu < Nd; ++mu) expected += std::sin(p[mu]) * timesI(Gamma(1 << mu) * wave);
  M(chi, wave, PLUS);
  EXPECT_LT(maxDifference(chi, expected), 1e-12);
}

TEST_F(Wilson, GaugeCovariance)
{
  const GaugeField u = randomGauge();
  const LatticeColorMatrix g = randomSU3();
  const LatticeFermion psi = randomFermion();
  GaugeField ug(Nd);
  // A link from x to x + mu turns by g at both its ends. The matrix applied to g psi must then
  // give g times the old result.
  for (int mu = 0; mu < Nd; ++mu) ug[mu] = g * u[mu] * adj(shift(g, FORWARD, mu));
  LatticeFermion chi, chig;
  UnprecWilsonLinOp(stateOf(u), 0.1)(chi, psi, PLUS);
  UnprecWilsonLinOp(stateOf(ug), 0.1)(chig, g * psi, PLUS);
  EXPECT_LT(maxDifference(chig, LatticeFermion(g * chi)), 1e-12);
}

TEST_F(Wilson, Anisotropy)
{
  const GaugeField u = randomGauge();
  const LatticeFermion psi = randomFermion();
  struct Case
  {
    bool anisoP;
    int t_dir;
    std::array<double, 4> hops;
    double diagonal; // without the mass
  };
  // nu / xi_0 = 1.5 / 3 = 0.5 weights the hops outside t_dir, so the diagonal is 1 + 3 * 0.5 =
  // 2.5. With t_dir 5 no direction is the time one: all four hops have 0.5 while the diagonal
  // stays 2.5. Without anisoP both parameters are ignored.
  const Case cases[] = {{true, 3, {0.5, 0.5, 0.5, 1}, 2.5},
                        {true, 1, {0.5, 1, 0.5, 0.5}, 2.5},
                        {true, 5, {0.5, 0.5, 0.5, 0.5}, 2.5},
                        {false, 3, {1, 1, 1, 1}, 4}};
  for (const Case& c : cases) {
    AnisoParam_t aniso;
    aniso.anisoP = c.anisoP;
    aniso.t_dir = c.t_dir;
    aniso.xi_0 = 3.0;
    aniso.nu = 1.5;
    LatticeFermion chi;
    UnprecWilsonLinOp(stateOf(u), 0.1, aniso)(chi, psi, PLUS);
    const LatticeFermion expected = (c.diagonal + 0.1) * psi - 0.5 * hoppingFormula(u, psi, PLUS, c.hops);
    EXPECT_LT(maxDifference(chi, expected), 1e-12) << c.anisoP << c.t_dir;
  }
}

// The fused Schur complement against the one from the blocks, and the blocks' sum against the unsplit matrix.
TEST_F(Wilson, BlocksMakeUpTheMatrix)
{
  const State state = stateOf(randomGauge(), -1);
  const LatticeFermion psi = randomFermion();
  const EvenOddPrecWilsonLinOp M(state, 0.1);
  const UnprecWilsonLinOp full(state, 0.1);
  for (const PlusMinus isign : bothSigns) {
    LatticeFermion schur, blocks, whole, unsplit;
    M(schur, psi, isign);
    // The qualified call goes past the override to the base class, which puts the Schur complement
    // together from the single blocks.
    M.EvenOddPrecLinearOperator<LatticeFermion>::operator()(blocks, psi, isign);
    EXPECT_LT(maxDifference(schur, blocks, rb[1]), 1e-12);

    M.unprecLinOp(whole, psi, isign);
    full(unsplit, psi, isign);
    EXPECT_LT(maxDifference(whole, unsplit), 1e-12);
  }
  EXPECT_EQ(M.nFlops(), 2712u * (Layout::sitesOnNode() / 2));
  EXPECT_EQ(full.nFlops(), 1368u * Layout::sitesOnNode());
  EXPECT_EQ(MdagMLinOp<LatticeFermion>(new UnprecWilsonLinOp(state, 0.1)).nFlops(), 2 * full.nFlops());
}

// Wilson matrices of two masses as one five-dimensional operator: its forms are those of the slices.
class TwoMasses : public EvenOddPrecConstDetLinearOperatorArray<LatticeFermion>
{
  using Field = multi1d<LatticeFermion>;
  using Block = void (EvenOddPrecWilsonLinOp::*)(LatticeFermion&, const LatticeFermion&, PlusMinus) const;
  using Derivative = void (EvenOddPrecWilsonLinOp::*)(GaugeField&, const LatticeFermion&, const LatticeFermion&,
                                                      PlusMinus) const;
  // block is a pointer to a member, so this one loop serves each block that EACH names.
  void each(Block block, Field& chi, const Field& psi, PlusMinus isign) const
  {
    for (int i = 0; i < 2; ++i) (slice[i].*block)(chi[i], psi[i], isign);
  }
  void each(Derivative deriv, GaugeField& F, const Field& chi, const Field& psi, PlusMinus isign) const
  {
    (slice[0].*deriv)(F, chi[0], psi[0], isign);
    // The first slice fills F itself. The second needs a field of its own, since the call sets its
    // argument instead of adding to it.
    GaugeField second;
    (slice[1].*deriv)(second, chi[1], psi[1], isign);
    F += second;
  }

public:
  // Two different masses, so that exchanged slices would show.
  explicit TwoMasses(const State& state) : slice{{state, 0.1}, {state, 0.7}} {}
  int size() const override { return 2; }
  const FermBC<LatticeFermion>& getFermBC() const override { return slice[0].getFermBC(); }

#define EACH(block)                                                                                                    \
  void block(Field& chi, const Field& psi, PlusMinus isign) const override                                             \
  {                                                                                                                    \
    each(&EvenOddPrecWilsonLinOp::block, chi, psi, isign);                                                             \
  }
#define EACH_DERIVATIVE(block)                                                                                         \
  void block(GaugeField& F, const Field& chi, const Field& psi, PlusMinus isign) const override                        \
  {                                                                                                                    \
    each(&EvenOddPrecWilsonLinOp::block, F, chi, psi, isign);                                                          \
  }
  EACH(evenEvenLinOp)
  EACH(evenEvenInvLinOp)
  EACH(evenOddLinOp)
  EACH(oddEvenLinOp)
  EACH(oddOddLinOp)
  EACH_DERIVATIVE(derivEvenEvenLinOp)
  EACH_DERIVATIVE(derivEvenOddLinOp)
  EACH_DERIVATIVE(derivOddEvenLinOp)
  EACH_DERIVATIVE(derivOddOddLinOp)
#undef EACH
#undef EACH_DERIVATIVE

  std::uint64_t evenOddNFlops() const override { return 1; }
  // With powers of ten the digits of a sum tell which blocks were counted and how often. The Schur
  // complement uses evenOdd, oddEven, oddOdd and evenEvenInv once each, 1 + 10 + 100 + 10000 =
  // 10111, and not evenEven.
  std::uint64_t oddEvenNFlops() const override { return 10; }
  std::uint64_t oddOddNFlops() const override { return 100; }
  std::uint64_t evenEvenNFlops() const override { return 1000; }
  std::uint64_t evenEvenInvNFlops() const override { return 10000; }

  const EvenOddPrecWilsonLinOp slice[2];
};

TEST_F(Wilson, FiveDimensionalFormsAreThoseOfTheSlices)
{
  const State state = stateOf(randomGauge(), -1);
  const Handle<DiffLinearOperatorArray<LatticeFermion>> M(new TwoMasses(state));
  const TwoMasses& masses = *M.cast<TwoMasses>();
  const DiffMdagMLinOpArray<LatticeFermion> MdagM(M);
  EXPECT_EQ(MdagM.size(), 2);
  EXPECT_EQ(MdagM.nFlops(), 2 * 10111u);

  multi1d<LatticeFermion> chi(2), psi(2), Mpsi(2), MdagMpsi(2), whole(2);
  for (int i = 0; i < 2; ++i) {
    chi[i] = randomFermion();
    psi[i] = randomFermion();
  }
  (*M)(Mpsi, psi, MINUS);
  MdagM(MdagMpsi, psi, PLUS);
  masses.unprecLinOp(whole, psi, PLUS);

  GaugeField F, F5, expected(Nd), unprec, unprec5, expectedUnprec(Nd);
  expected = zero;
  expectedUnprec = zero;
  for (int i = 0; i < 2; ++i) {
    const EvenOddPrecWilsonLinOp& slice = masses.slice[i];
    LatticeFermion one, two;
    slice(one, psi[i], MINUS);
    EXPECT_LT(maxDifference(Mpsi[i], one, rb[1]), 1e-12);
    // one becomes M psi and two M^dag of it, the order in which MdagM has to work.
    slice(one, psi[i], PLUS);
    slice(two, one, MINUS);
    EXPECT_LT(maxDifference(MdagMpsi[i], two, rb[1]), 1e-12);
    slice.unprecLinOp(one, psi[i], PLUS);
    EXPECT_TRUE(sameBits(whole[i], one));
    // Both slices see the same links, so the force of the five-dimensional form is the sum over
    // the slices.
    slice.deriv(F, chi[i], psi[i], MINUS);
    expected += F;
    slice.derivUnprecLinOp(unprec, chi[i], psi[i], PLUS);
    expectedUnprec += unprec;
  }
  M->deriv(F5, chi, psi, MINUS);
  masses.derivUnprecLinOp(unprec5, chi, psi, PLUS);
  for (int mu = 0; mu < Nd; ++mu) {
    EXPECT_LT(maxDifference(F5[mu], expected[mu]), 1e-12);
    EXPECT_LT(maxDifference(unprec5[mu], expectedUnprec[mu]), 1e-12);
  }
}

// deriv is the derivative by U with U^dag held fixed. Along V it is half of that along V less i times that along iV.
TEST_F(Wilson, ForceIsTheDerivative)
{
  const GaugeField u = randomGauge();
  GaugeField V(Nd);
  // V is any complex matrix, not an element of the algebra, because U and U^dag are treated as
  // independent.
  for (auto& v : V) gaussian(v);
  const LatticeFermion chi = randomFermion(), psi = randomFermion();
  AnisoParam_t aniso;
  aniso.anisoP = true;
  aniso.xi_0 = 2.0;

  // The operator type comes in through type_identity; wrap turns the raw pointer into a handle,
  // either plain or squared.
  const auto check = [&]<class LinOp>(std::type_identity<LinOp>, auto wrap, double tolerance) {
    for (const PlusMinus isign : bothSigns) {
      const auto action = [&](std::complex<double> step) {
        GaugeField w = u;
        for (int mu = 0; mu < Nd; ++mu) w[mu] += cmplx(Real(step.real()), Real(step.imag())) * V[mu];
        const auto M = wrap(new LinOp(stateOf(w), 0.1, aniso));
        LatticeFermion Mpsi;
        (*M)(Mpsi, psi, isign);
        return number(innerProduct(chi, Mpsi, M->subset()));
      };
      const double h = 1e-4;
      const auto along = [&](std::complex<double> direction) {
        return (action(h * direction) - action(-h * direction)) / (2 * h);
      };
      // Along iV the part linear in U gives i times its value along V, the part in U^dag -i times.
      // So the difference holds the U part twice and the U^dag part drops out.
      const std::complex<double> i(0, 1), expected = 0.5 * (along(1) - i * along(i));

      GaugeField F;
      wrap(new LinOp(stateOf(u), 0.1, aniso))->deriv(F, chi, psi, isign);
      std::complex<double> derivative = 0;
      for (int mu = 0; mu < Nd; ++mu) derivative += number(sum(trace(V[mu] * F[mu])));
      EXPECT_LT(std::abs(derivative - expected), tolerance * std::abs(expected));
    }
  };
  using Matrix = DiffLinearOperator<LatticeFermion>;
  const auto plain = [](Matrix* M) { return Handle<Matrix>(M); };
  const auto squared = [](Matrix* M) { return Handle<Matrix>(new DiffMdagMLinOp<LatticeFermion>(M)); };
  // The unpreconditioned matrix is linear in the links, so its central difference is exact up to
  // rounding and the bound can be tight. The other three contain products of links.
  check(std::type_identity<UnprecWilsonLinOp>(), plain, 1e-9);
  check(std::type_identity<EvenOddPrecWilsonLinOp>(), plain, 1e-6);
  check(std::type_identity<UnprecWilsonLinOp>(), squared, 1e-6);
  check(std::type_identity<EvenOddPrecWilsonLinOp>(), squared, 1e-6);
}

// The last case: the grid stays as it leaves it.
TEST_F(Wilson, TheNodeGridDoesNotShowInTheField)
{
  std::array<double, 4> first{};
  onEveryNodeGrid([&] {
    const GaugeField u = randomGauge();
    const LatticeFermion psi = randomFermion();
    // The operator writes one checkerboard, but the fingerprint is of the whole field, so the rest
    // must be set.
    LatticeFermion chi = zero;
    EvenOddPrecWilsonLinOp(stateOf(u, -1), 0.1)(chi, psi, MINUS);
    const auto bits = fingerprint(chi);
    // All zeros mark that no grid has run yet; the first one provides the bits for the others.
    if (first == std::array<double, 4>{}) first = bits;
    EXPECT_EQ(bits, first);
  });
}

// The constructor refuses the extent 3 of direction 1. The hopping term alone runs on this same
// lattice in HoppingTermOnSmallAndOddLattices.
FATAL_TEST(Wilson, OddExtent, "Even-odd operators need a lattice of even extents: extent 1 is 3")
{
  setLattice(4, 3, 2, 8);
  GaugeField u(Nd);
  u = 1.0;
  EvenOddPrecWilsonLinOp(stateOf(u), 0.1);
}

FATAL_TEST(Wilson, NoBoundaryCondition, "WilsonDslash: error: fbc is null")
{
  // A state with links but with an empty handle for its fermion condition.
  struct Bare : FermState<LatticeFermion>
  {
    GaugeField u = GaugeField(Nd);
    const GaugeField& getLinks() const override { return u; }
    // A call to this before the null check would abort without the expected message.
    const BoundCond<>& getBC() const override { std::abort(); }
    Handle<FermBC<LatticeFermion>> getFermBC() const override { return {}; }
  };
  setLattice(4, 4, 4, 8);
  UnprecWilsonLinOp(State(new Bare), 0.1);
}
} // namespace
