// The clover, SLIC, parity-breaking, Hamber-Wu and polynomial actions, made by name as a measurement makes them.
#include "test_wilson.h"

#include "actions/ferm/fermacts/fermacts_aggregate.h"
#include "actions/ferm/linop/clover_term.h"
#include "fermact.h"
#include "lane_operator.h"
#include "util/ferm/transf.h"
#include "util/gauge/mesfield.h"

#include <bit>

namespace {
using T = LatticeFermion;
using Text = std::string;
using Action = Handle<WilsonTypeFermAct<T>>;
using Matrix = Handle<DiffLinearOperator<T>>;

// The twisted condition puts -1 on directions 1 and 3 and phases on 0, 1 and 2, so no direction is
// plainly periodic. The Schroedinger one holds some sites at zero, which is why the tests mask
// their fields.
const Text periodic = "<FermionBC><FermBC>SIMPLE_FERMBC</FermBC><boundary>1 1 1 1</boundary></FermionBC>",
           twisted = "<FermionBC><FermBC>TWISTED_FERMBC</FermBC><boundary>1 -1 1 -1</boundary><phases_by_pi>0.3 0.5 "
                     "0.9</phases_by_pi><phases_dir>0 1 2</phases_dir></FermionBC>",
           schroedinger = "<FermionBC><FermBC>SCHROEDINGER_NONPERT_FERMBC</FermBC><SchrPhiMult>1</SchrPhiMult>"
                          "<decay_dir>3</decay_dir><loop_extent>1</loop_extent><theta>0.1 0.2 0.3</theta></FermionBC>";
// Time is direction 1 in aniso, not the last, so code that assumes direction 3 gives wrong
// numbers. Several tests repeat these values as literals (4.4, 0.65, 0.7, 0.9) and must change
// along with them.
const Text mass = "<Mass>0.4</Mass>", clover = mass + "<clovCoeff>1.3</clovCoeff>", twist = mass + "<H>0.7</H>",
           aniso = "<AnisoParam><anisoP>true</anisoP><t_dir>1</t_dir><xi_0>2</xi_0><nu>1.5</nu></AnisoParam>",
           anisoClover = mass + aniso + "<clovCoeffR>1.4</clovCoeffR><clovCoeffT>0.9</clovCoeffT>",
           hamberWu = mass + "<u0>0.9</u0>";

Text smeared(const Text& bc, int steps)
{
  return "<FermState><Name>SLIC_FERM_STATE</Name><rho>0.1</rho><orthog_dir>-1</orthog_dir><n_smear>" +
         std::to_string(steps) + "</n_smear>" + bc + "</FermState>";
}
// The bounds enclose the spectrum variable of the polynomial, the square of MdagM. The auxiliary
// action is always given the periodic condition; the one under test is appended by the caller.
Text chebyshev(int degree)
{
  return "<PolyParams><degree>" + std::to_string(degree) + "</degree><order>0</order><LowerBound>100</LowerBound>" +
         "<UpperBound>4000</UpperBound></PolyParams><AuxFermAct><FermAct>CLOVER</FermAct>" + clover + periodic +
         "</AuxFermAct>";
}

// The actions on one random gauge field.
struct Setting
{
  // The order matters: the layout must exist before the generator is seeded and fields are drawn,
  // and the actions must be registered before action() looks one up by name. The fixed seed makes
  // each test repeatable.
  static GaugeField start()
  {
    setLattice(4, 4, 4, 6);
    RNG::setrn(11);
    WilsonTypeFermActsEnv::registerAll();
    return randomGauge();
  }
  static Action action(const Text& name, const Text& elements)
  {
    XMLReader xml = document("<a>" + elements + "</a>");
    return Action(WilsonTypeFermActFactory::Instance().createObject(name, xml, "/a"));
  }
  State state(const Action& S) const { return State(S->createState(u)); }
  Matrix matrix(const Text& name, const Text& elements) const
  {
    const Action S = action(name, elements);
    return Matrix(S->linOp(state(S)));
  }
  // Declared first because its initializer sets up the lattice that chi and psi are then allocated
  // on.
  GaugeField u = start();
  T chi = randomFermion(), psi = randomFermion();
};
struct Actions : testing::Test, Setting
{
  template <class Force, class Value> void expectForce(const Action& S, Force force, Value value);
};

// Starting from zero gives the sites outside the subset of M a defined value, so results can be
// compared on the whole lattice or passed to another operator.
T times(const LinearOperator<T>& M, const T& psi, PlusMinus isign = PLUS)
{
  T chi = zero;
  M(chi, psi, isign);
  return chi;
}
T gamma5(const T& psi) { return Gamma(15) * psi; }
T masked(T psi, const FermBC<T>& bc)
{
  bc.modifyF(psi);
  return psi;
}
// Takes ownership of the solver, which the temporary Handle frees after the solve. The initial
// guess is zero.
T solve(SystemSolver<T>* made, const T& chi)
{
  T psi = zero;
  (*Handle(made))(psi, chi);
  return psi;
}
const GroupXML_t cg{"<I><RsdCG>1e-12</RsdCG><MaxCG>1000</MaxCG></I>", "CG_INVERTER", "/I"};

// f(name, elements) for every operator under every kind of boundary condition.
template <class F> void forEveryOperator(F f)
{
  for (const Text& bc : {twisted, schroedinger})
    for (const auto& [name, elements] :
         std::vector<std::pair<Text, Text>>{{"CLOVER", anisoClover + bc},
                                            {"UNPRECONDITIONED_CLOVER", clover + bc},
                                            {"SLIC", clover + smeared(bc, 2)},
                                            {"PARWILSON", twist + bc},
                                            {"UNPRECONDITIONED_PARWILSON", twist + bc},
                                            {"UNPRECONDITIONED_HAMBER-WU", hamberWu + bc}}) {
      SCOPED_TRACE(name + elements);
      f(name, elements);
    }
}

TEST_F(Actions, AdjointsGamma5AndTheBoundaryCondition)
{
  forEveryOperator([&](const Text& name, const Text& elements) {
    const Matrix M = matrix(name, elements);
    const OrderedSubset& s = M->subset();
    const FermBC<T>& bc = M->getFermBC();
    const T a = masked(chi, bc), b = masked(psi, bc);
    // The squared modulus of <a, M b> - <M^dag a, b>, so the bound of 1e-20 allows a difference of
    // 1e-10 in the inner products.
    EXPECT_LT(toDouble(localNorm2(innerProduct(a, times(*M, b), s) - innerProduct(times(*M, a, MINUS), b, s))), 1e-20);
    // The twist i H gamma5 commutes with gamma5 but changes sign in the adjoint, so gamma5 M
    // gamma5 is not M^dag for either PARWILSON operator.
    if (name.find("PARWILSON") == Text::npos) {
      EXPECT_LT(maxDifference(gamma5(times(*M, gamma5(b))), times(*M, b, MINUS), s), 1e-13);
    }
    for (const PlusMinus isign : {PLUS, MINUS}) {
      const T Mb = times(*M, b, isign);
      // Masking the result again must change no bit: the operator itself has to leave the held
      // sites at zero.
      EXPECT_EQ(maxDifference(masked(Mb, bc), Mb), 0);
    }
  });
}

TEST_F(Actions, LanesAndBlocksGiveWhatTheOperatorGives)
{
  std::vector<T> columns(5), results(5);
  for (T& column : columns) gaussian(column);
  forEveryOperator([&](const Text& name, const Text& elements) {
    const Matrix M = matrix(name, elements);
    const OrderedSubset& s = M->subset();
    for (const PlusMinus isign : {PLUS, MINUS}) {
      LaneFermion lanes(s, 5);
      // Writes through to lanes, which is why lanes is unpacked after the call and not result.
      LaneResult<T> result(lanes);
      M.cast<LaneOperator<T>>()->applyToLanes(result, LaneFermion(s, columns), isign);
      lanes.unpack(results);
      for (int c = 0; c < 5; ++c) EXPECT_LT(maxDifference(results[c], times(*M, columns[c], isign), s), 1e-13);

      if (const auto* blocks = dynamic_cast<EvenOddPrecLinearOperator<T>*>(&*M)) {
        // The qualified name bypasses any override, so the product put together from the even and
        // odd blocks is compared with the operator's own version.
        blocks->EvenOddPrecOperator::operator()(results[0], psi, isign);
        EXPECT_LT(maxDifference(results[0], times(*M, psi, isign), s), 1e-13);
      }
    }
  });
}

TEST_F(Actions, ThoseThatMustAgreeSolveAlike)
{
  for (const Text& bc : {twisted, schroedinger}) {
    const Text none = mass + aniso + "<clovCoeffR>0</clovCoeffR><clovCoeffT>0</clovCoeffT>";
    // Each row holds two actions with one solution. Without clover coefficients the clover action
    // is Wilson's. SLIC with no smearing steps is the clover action, and with two steps but no
    // coefficients it is Wilson's again, since the smeared links enter the clover term alone. The
    // polynomial action has a periodic auxiliary action, yet must solve under bc.
    const Text pairs[][4] = {{"CLOVER", anisoClover + bc, "UNPRECONDITIONED_CLOVER", anisoClover + bc},
                             {"CLOVER", none + bc, "WILSON", mass + aniso + bc},
                             {"SLIC", anisoClover + smeared(bc, 0), "CLOVER", anisoClover + bc},
                             {"SLIC", none + smeared(bc, 2), "WILSON", mass + aniso + bc},
                             {"PARWILSON", twist + bc, "UNPRECONDITIONED_PARWILSON", twist + bc},
                             {"POLYNOMIAL_CHEBYSHEV", chebyshev(4) + bc, "CLOVER", clover + bc}};
    for (const auto& [name, elements, otherName, otherElements] : pairs) {
      const Action S = action(name, elements), other = action(otherName, otherElements);
      // What a source has on the sites that are held at zero must not matter.
      const T expected = solve(S->qprop(state(S), cg), masked(chi, S->getFermBC()));
      // S is solved again from the unmasked source, so its own indifference to the held sites is
      // tested as well as its agreement with other.
      for (const Action& A : {S, other})
        EXPECT_LT(maxDifference(solve(A->qprop(state(A), cg), chi), expected), 1e-9) << name << elements;
    }
  }
}

TEST_F(Actions, SLICTakesItsCloverTermFromTheSmearedLinks)
{
  const Action S = action("SLIC", clover + smeared(twisted, 2));
  const State fat = state(S);
  Handle(S->linOp(fat)).cast<EvenOddPrecLinearOperator<T>>()->oddOddLinOp(chi, psi, PLUS);
  XMLReader xml = document("<a>" + clover + "</a>");
  // A periodic state will do for the smeared links: the twisted phases cancel around every
  // plaquette, so the field strength does not see them.
  EXPECT_LT(maxDifference(chi, times(WrenCloverTerm(stateOf(fat->getLinks()), {xml, "/a"}), psi), rb[1]), 1e-13);
}

TEST_F(Actions, TheTwistIsIHGamma5)
{
  const Matrix M = matrix("UNPRECONDITIONED_PARWILSON", twist + twisted);
  const Matrix W = matrix("UNPRECONDITIONED_WILSON", mass + twisted);
  EXPECT_LT(maxDifference(times(*M, psi), T(times(*W, psi) + 0.7 * timesI(gamma5(psi)))), 1e-13);
  // The cross terms of M^dag M are 0.7 i (W^dag gamma5 - gamma5 W), which vanish because gamma5 W
  // = W^dag gamma5. Only the square of the twist is left, 0.7 * 0.7 = 0.49.
  EXPECT_LT(maxDifference(times(*M, times(*M, psi), MINUS), T(times(*W, times(*W, psi), MINUS) + 0.49 * psi)), 1e-12);
}

// In a pure gauge, so that the links of the two hops matter.
TEST_F(Actions, HamberWuOnAPlaneWave)
{
  const int n[Nd] = {1, 2, 3, 1};
  const double u0 = 0.9;
  const LatticeColorMatrix g = randomSU3();
  LatticeReal phase = zero;
  for (int mu = 0; mu < Nd; ++mu) {
    // A product of such links along a path keeps only g at its start and adj(g) at its end, so a
    // hop on g times a plane wave yields only the phase of the wave. The operator must be made
    // after this, as it takes the links from u.
    u[mu] = g * adj(shift(g, FORWARD, mu));
    phase += (twopi * n[mu] / Layout::lattSize()[mu]) * LatticeReal(Layout::latticeCoordinate(mu));
  }
  const T constant = sum(psi) / sqrt(norm2(psi));
  const T wave = g * (cmplx(cos(phase), sin(phase)) * constant);
  // Each direction adds its one-hop and two-hop terms, with one factor 1/u0 per link. As a check
  // on the coefficients, at p = 0 and u0 = 1 a direction gives -4/3 + 1/3 = -1, so four of them
  // leave 4.4 - 4 = 0.4, the mass. For small p the gamma term is (4/3 - 2/6) p = p.
  T expected = 4.4 * wave;
  for (int mu = 0; mu < Nd; ++mu) {
    const double p = twopi * n[mu] / Layout::lattSize()[mu];
    expected += (-4 * std::cos(p) / (3 * u0) + std::cos(2 * p) / (3 * u0 * u0)) * wave;
    expected += (4 * std::sin(p) / (3 * u0) - std::sin(2 * p) / (6 * u0 * u0)) * timesI(Gamma(1 << mu) * wave);
  }
  EXPECT_LT(maxDifference(times(*matrix("UNPRECONDITIONED_HAMBER-WU", hamberWu + periodic), wave), expected), 1e-13);
}

// --- The clover term ---

CloverFermActParams cloverParams(const Text& elements)
{
  XMLReader xml = document("<a>" + elements + "</a>");
  return {xml, "/a"};
}

TEST_F(Actions, TheCloverTermIsItsFormulaAndItsInverseUndoesIt)
{
  multi1d<LatticeColorMatrix> f;
  mesField(f, u);
  // The diagonal is 1 + 3 nu / xi_0 + Mass with nu / xi_0 = 1.5 / 2 = 0.75, hence 3.65. Planes
  // that contain the time direction 1 take half of clovCoeffT, 0.45; the others take half of
  // clovCoeffR over xi_0, 1.4 / 4 = 0.35. k runs on across both loops, as f holds the planes in
  // the order (0,1), (0,2), (0,3), (1,2), (1,3), (2,3).
  T expected = (1 + 3 * 0.75 + 0.4) * psi;
  for (int mu = 0, k = 0; mu < Nd; ++mu)
    for (int nu = mu + 1; nu < Nd; ++nu)
      expected -= (mu == 1 || nu == 1 ? 0.45 : 0.35) * (f[k++] * (Gamma(1 << mu) * (Gamma(1 << nu) * psi)));
  const WrenCloverTerm A(stateOf(u), cloverParams(anisoClover));
  EXPECT_LT(maxDifference(times(A, psi), expected), 1e-13);

  WrenCloverTerm inverse = A;
  // Inverts the blocks of checkerboard 1 in place; those of checkerboard 0 must keep their bits.
  inverse.choles(1);
  EXPECT_LT(maxDifference(times(inverse, expected), psi, rb[1]), 1e-13);
  EXPECT_TRUE(sameBits(times(inverse, psi), times(A, psi), rb[0]));
  inverse.choles(0);
  // After choles(0) the log determinant for checkerboard 1 is expected to read 0, although that
  // checkerboard was decomposed before.
  EXPECT_EQ(inverse.cholesDet(1), 0);
}

// Every plaquette of the plane (0, 1) is i: gamma_0 gamma_1 F is then 1 on spins 0 and 2, and -1 on the others.
TEST_F(Actions, TheCloverTermInAConstantAbelianField)
{
  u = Real(1);
  // A quarter turn per step in direction 0. The extent there is 4, so the step from 3 back to 0 is
  // a quarter turn too and the field is constant across the edge.
  const LatticeReal angle = (twopi / 4) * LatticeReal(Layout::latticeCoordinate(0));
  u[1] *= cmplx(cos(angle), sin(angle));
  const double d = 4.4, c = 0.65;
  const WrenCloverTerm A(stateOf(u), cloverParams(clover));
  // A block has two spins of three colours, and r < 3 is its first spin, number 0 or 2, where the
  // term is d - c = 3.75. The second spin has d + c = 5.05.
  for (int b = 0; b < 2; ++b)
    for (int r = 0; r < 6; ++r) EXPECT_NEAR(A.blocks()[0].diag[b][r], r < 3 ? d - c : d + c, 1e-14);
  // A site has each of the two values six times, so its determinant is (d * d - c * c)^6. The even
  // half of 384 sites gives 192 * 6 * log(18.9375).
  EXPECT_NEAR(
      toDouble(matrix("CLOVER", clover + twisted).cast<EvenOddPrecLogDetLinearOperator<T>>()->logDetEvenEvenLinOp()),
      Layout::vol() / 2 * 6 * std::log(d * d - c * c), 1e-9);
}

// Of the inverse, whose trace over the spins is not diagonal in colour.
TEST_F(Actions, SpinTracesOfTheCloverTerm)
{
  WrenCloverTerm A(stateOf(u), cloverParams(anisoClover));
  A.choles(1);
  // Applying A to the twelve unit sources, one for each colour and spin, collects its full matrix
  // at every site.
  LatticePropagator one = Real(1), matrix;
  for (int color = 0; color < Nc; ++color)
    for (int spin = 0; spin < Ns; ++spin) {
      PropToFerm(one, psi, color, spin);
      FermToProp(times(A, psi), matrix, color, spin);
    }
  // The numbers with two bits set are products of two different gammas, such as 5 for gamma_0
  // gamma_2. For 0 the colour transpose is expected. For 1 and 15 the result must be zero, as it
  // must be on the other checkerboard in every case.
  for (const int mat : {0, 3, 5, 6, 9, 10, 12, 1, 15}) {
    LatticeColorMatrix B, expected = zero;
    A.triacntr(B, mat, 1);
    if (std::popcount(unsigned(mat)) == 2) expected[rb[1]] = traceSpin(Gamma(mat) * matrix);
    if (mat == 0) expected[rb[1]] = transpose(traceSpin(matrix));
    EXPECT_LT(maxDifference(B, expected), 1e-14) << mat;
  }
}

TEST_F(Actions, CloverRecordsInXML)
{
  const WrenCloverTerm A(stateOf(u), cloverParams(clover));
  XMLBufferWriter out;
  push(out, "a");
  // Kappa becomes a mass, 1 / (2 * 0.125) - 4 = 0. With clovCoeff present, clovCoeffT must have no
  // effect and no element in the record.
  write(out, "iso", cloverParams("<Kappa>0.125</Kappa><clovCoeff>1.5</clovCoeff><clovCoeffT>7</clovCoeffT>"));
  write(out, "aniso", cloverParams(anisoClover));
  write(out, "site", A.blocks()[0]);
  pop(out);
  XMLReader xml = document(out.str());
  // The conditions in brackets test values: if one does not hold, the path matches nothing and the
  // count is 0. A block has 6 * 5 / 2 = 15 elements off the diagonal, so column 14 is the last and
  // occurs once in each of two blocks.
  for (const auto& [path, count] : std::vector<std::pair<Text, int>>{{"iso[Mass=0][u0=1][clovCoeff=1.5]/*", 3},
                                                                     {"aniso[clovCoeffR=1.4][clovCoeffT=0.9]/*", 4},
                                                                     {"site/PrimClovTriang/Diag/elem[@block=1]", 6},
                                                                     {"site/PrimClovTriang/Offd/elem[@col=14]/im", 2}})
    EXPECT_EQ(xml.count("/a/" + path), count) << path;
}

// --- Forces ---

// force(state) is the derivative of the real value(state) by the links, to which that by their adjoints is conjugate.
template <class Force, class Value> void Actions::expectForce(const Action& S, Force force, Value value)
{
  GaugeField F = force(state(S)), X(Nd);
  // Carries the derivative by the links of the state, which may be smeared or have boundary
  // phases, back to the links in u that are moved below.
  state(S)->deriv(F);
  double expected = 0;
  for (int mu = 0; mu < Nd; ++mu) {
    X[mu] = randomAlgebra();
    // Along U(t) = exp(t X) U the value changes by the trace of X F plus its conjugate, which
    // gives the factor 2 and the real part.
    expected += 2 * toDouble(sum(real(trace(X[mu] * F[mu]))));
  }
  const auto at = [&](double t) {
    GaugeField moved = u;
    for (int mu = 0; mu < Nd; ++mu) {
      LatticeColorMatrix step = t * X[mu];
      expm12(step);
      moved[mu] = step * u[mu];
    }
    return toDouble(value(State(S->createState(moved))));
  };
  const double h = 1e-5;
  // A central difference, whose error goes as h squared. The tolerance is relative to the expected
  // slope.
  EXPECT_NEAR((at(h) - at(-h)) / (2 * h), expected, 1e-5 * std::abs(expected));
}

// Of 2 Re chi^dag M psi.
GaugeField realForce(const DiffLinearOperator<T>& M, const T& chi, const T& psi)
{
  GaugeField F, other;
  M.deriv(F, chi, psi, PLUS);
  M.deriv(other, psi, chi, MINUS);
  F += other;
  return F;
}
Real realValue(const LinearOperator<T>& M, const T& chi, const T& psi)
{
  return 2.0 * innerProductReal(chi, times(M, psi), M.subset());
}

TEST_F(Actions, ForcesAgainstFiniteDifferences)
{
  forEveryOperator([&](const Text& name, const Text& elements) {
    if (name == "UNPRECONDITIONED_HAMBER-WU") return;
    const Action S = action(name, elements);
    const T a = masked(chi, S->getFermBC()), b = masked(psi, S->getFermBC());
    expectForce(
        S, [&](State s) { return realForce(*Matrix(S->linOp(s)), a, b); },
        [&](State s) { return realValue(*Matrix(S->linOp(s)), a, b); });

    // These two also have an even-even block with a log determinant. It is real already, so its
    // force needs no second, conjugate term.
    if (name != "CLOVER" && name != "SLIC") return;
    const auto M = [&](State s) { return Matrix(S->linOp(s)).cast<EvenOddPrecLogDetLinearOperator<T>>(); };
    const auto force = [&](State s) {
      GaugeField F;
      M(s)->derivLogDetEvenEvenLinOp(F, PLUS);
      return F;
    };
    expectForce(S, force, [&](State s) { return M(s)->logDetEvenEvenLinOp(); });
  });
}

// --- The polynomial ---

struct Polynomial : Actions
{
  // Must stand before S, which is cast from it. The lattice and the registered actions come from
  // the base, which is built earlier.
  const Action made = action("POLYNOMIAL_CHEBYSHEV", chebyshev(3) + twisted);
  const Handle<PolyWilsonTypeFermAct<T>> S = made.cast<PolyWilsonTypeFermAct<T>>();
};

TEST_F(Polynomial, ItsRemainderIsChebyshevsInTheSquareOfTheNormalOperator)
{
  const Matrix MdagM(S->lMdagM(state(made)));
  const Handle P(S->polyLinOp(state(made)));
  const auto x = [&](const T& v) { return times(*MdagM, times(*MdagM, v)); };
  // Maps x from the bounds 100 to 4000 onto 1 to -1, and x = 0 onto 4100 / 3900 = 41 / 39.
  const auto y = [&](const T& v) { return T((4100.0 * v - 2.0 * x(v)) / Real(3900)); };
  const T Ppsi = times(*P, psi), y1 = y(psi), y3 = y(y(y1)), y5 = y(y(y3));
  // The Chebyshev polynomial T5(y) = 16 y^5 - 20 y^3 + 5 y over its value at x = 0, so that 1 - x
  // P(x) is 1 there and small between the bounds. P is thus of degree four in x, though the action
  // was given 3.
  const T remainder = (16.0 * y5 - 20.0 * y3 + 5.0 * y1) / Real(std::cosh(5 * std::acosh(41.0 / 39)));
  EXPECT_LT(maxDifference(T(psi - x(Ppsi)), remainder, rb[1]), 1e-12);

  T half, whole = chi;
  P->applyA(half, psi, PLUS);
  P->applyA(whole, half, MINUS);
  // P factors as A^dag A. whole started as chi to show that the even sites are left alone, and the
  // norm of half equals <psi, P psi>.
  EXPECT_LT(maxDifference(whole, Ppsi, rb[1]), 1e-15);
  EXPECT_TRUE(sameBits(whole, chi, rb[0]));
  EXPECT_NEAR(toDouble(norm2(half, rb[1]) / innerProductReal(psi, Ppsi, rb[1])), 1, 1e-12);
}

TEST_F(Polynomial, ThePreconditionedOperatorItsSolverAndItsForce)
{
  const State s = state(made);
  const Handle H(S->hermitianLinOp(s));
  const Matrix A(S->polyPrecLinOp(s));
  // The operator is H P H, which is hermitian, so MINUS must give the same product.
  EXPECT_LT(maxDifference(times(*A, psi, MINUS), times(*H, times(*Matrix(S->polyLinOp(s)), times(*H, psi)))), 1e-14);
  EXPECT_LT(maxDifference(times(*A, solve(S->invPolyPrec(s, cg), chi)), chi, rb[1]), 1e-9);
  expectForce(
      made, [&](State s) { return realForce(*Matrix(S->polyPrecLinOp(s)), chi, psi); },
      [&](State s) { return realValue(*Matrix(S->polyPrecLinOp(s)), chi, psi); });
}

FATAL_TEST(Actions, BlockOnOneNodeOnly, "Clover term has negative diagonal element: diag_g[0]= -")
{
  const Setting s;
  multi1d<LatticeColorMatrix> f(6);
  f = zero;
  WrenCloverTerm A(stateOf(s.u), cloverParams(clover));
  // With f zero only the diagonal is left, and it is negative on the last node alone. The failure
  // must end the run although the other nodes find nothing wrong.
  A.makeClov(f, Layout::nodeNumber() == Layout::numNodes() - 1 ? -1.0 : 1.0);
  A.choles(0);
}
// A degree of 0 has to end the run by the time the polynomial operator is requested.
FATAL_TEST(Actions, Degree, "lpoly: degree = 0")
{
  const Setting s;
  const Action S = s.action("POLYNOMIAL_CHEBYSHEV", chebyshev(0) + periodic);
  S.cast<PolyWilsonTypeFermAct<T>>()->polyLinOp(s.state(S));
}
} // namespace
