// The eigenvalue solvers on operators whose spectrum is known, and the files and states that hold eigenpairs.
#include "test_wilson.h"

#include "actions/ferm/fermstates/overlap_state.h"
#include "actions/ferm/linop/lopscl.h"
#include "ibis/scratch.h"
#include "meas/eig/eig_spec.h"
#include "meas/eig/ritz.h"
#include "meas/eig/sn_jacob.h"
#include "util/ferm/gramschm.h"
#include "util/ferm/ischiral_w.h"

namespace {
// Component k of all on the odd sites has the eigenvalue (-1)^k level(k), raised to a power.
double level(long k) { return k < 8 ? 0.1 * (k + 1) : 1 + 1e-4 * k; }

// The site number runs with x[0] fastest, and halving it gives the odd site of each pair in x[0]
// its own block of 12 complex components. For N5 = 1, site (1,0,0,0) holds k = 0 to 11, (3,0,0,0)
// holds 12 to 23 and (0,1,0,0) holds 24 to 35. The factors 4, 2 and 2 are the extents set in
// start(), so the two must change together.
void applyDiagonal(LatticeFermion& chi, const LatticeFermion& psi, int power, int slice = 0, int N5 = 1)
{
  Layout::forEachSite([&](int i, const Coords& x) {
    // chi keeps what it had on the even sites, in line with the subset rb[1] that both operators
    // below declare.
    if ((x[0] + x[1] + x[2] + x[3]) % 2 == 0) return;
    for (int n = 0; n < 24; ++n) {
      // n / 2 gives the real and the imaginary part the same k. With N5 = 3 the slices interleave:
      // the first component of (1,0,0,0) has k = 0, 1 and 2 in slices 0, 1 and 2.
      const long k = ((x[0] + 4 * (x[1] + 2 * (x[2] + 2 * x[3]))) / 2 * 12 + n / 2) * N5 + slice;
      numbersOf(chi.elem(i))[n] = std::pow(k % 2 ? -level(k) : level(k), power) * numbersOf(psi.elem(i))[n];
    }
  });
}

// The entries are real, so the operator is its own adjoint and the sign argument can be ignored.
// Power 1 gives eigenvalues of both signs; power 2 gives the square, with the same eigenvectors
// and positive eigenvalues.
struct Diagonal : LinearOperator<LatticeFermion>
{
  using LinearOperator::operator();
  explicit Diagonal(int power) : power(power) {}
  void operator()(Field& chi, const Field& psi, PlusMinus) const override { applyDiagonal(chi, psi, power); }
  const OrderedSubset& subset() const override { return rb[1]; }
  int power;
};

// The same kind of spectrum spread over three uncoupled slices. The 3 in size(), in the loop and
// in the N5 argument must agree, or some k would be skipped or used twice.
struct DiagonalArray : LinearOperatorArray<LatticeFermion>
{
  using LinearOperatorArray::operator();
  explicit DiagonalArray(int power) : power(power) {}
  int size() const override { return 3; }
  void operator()(Field& chi, const Field& psi, PlusMinus) const override
  {
    for (int s = 0; s < 3; ++s) applyDiagonal(chi[s], psi[s], power, s, 3);
  }
  const OrderedSubset& subset() const override { return rb[1]; }
  int power;
};

// Seeding again gives a test the same random fields whether it runs alone or after others.
void start()
{
  setLattice(4, 2, 2, 4);
  RNG::setrn(5);
}

// Rows are vectors and columns are slices. The fields are random on both checkerboards, so a
// comparison on rb[0] can notice a write outside the operators' subset.
multi2d<LatticeFermion> randomSet(int count, int N5)
{
  multi2d<LatticeFermion> psi(count, N5);
  for (LatticeFermion& x : psi) gaussian(x);
  return psi;
}

// Each pass compares column j of the matrix of overlaps with that of the unit matrix, which checks
// lengths and orthogonality together.
void expectOrthonormal(ConstVectorSet v, const OrderedSubset& s)
{
  for (int j = 0; j < v.size(); ++j) {
    const Coefficients c = overlaps(v, {v[j]}, s);
    for (int i = 0; i < v.size(); ++i) EXPECT_LT(std::abs(c[i] - double(i == j)), 1e-12) << i << " " << j;
  }
}

// The root element is opened on construction, so that what a solver writes has an enclosing tag.
struct Log : XMLBufferWriter
{
  Log() { push(*this, "log"); }
};

// H2 must be the square of H. Its lowest eigenvalues are 0.01, 0.04, 0.09 and 0.16, which the
// solver finds without their signs in H. fixMMev2Mev then applies H within the span found and
// recovers 0.1, -0.2, 0.3 and -0.4.
void checkSpectrum(EigenOperator H, EigenOperator H2, int N5)
{
  for (const auto& [together, project, n_min] : {std::tuple{false, true, 0}, {true, true, 5}, {true, false, 0}}) {
    SCOPED_TRACE(testing::Message() << together << project << n_min);
    // Six start vectors serve four wanted pairs: EigSpecRitzKS is told 4 and 2, and the checks
    // below look at the first four.
    multi2d<LatticeFermion> psi = randomSet(6, N5);
    const multi2d<LatticeFermion> before = psi;
    multi1d<Real> lambda(6);
    lambda = zero;
    int n_cg, n_KS, n_jacob, n_valid;
    Log log;
    if (together)
      EigSpecRitzKS(H2, lambda, psi, 4, 2, 10, n_min, 100, 50, 0.1, 1000, 1e-8, 1e-10, 1e-14, project, n_cg, n_KS,
                    n_jacob, log);
    else
      EigSpecRitzCG(H2, lambda, psi, 4, 10, n_min, 1000, 1e-8, 1e-10, 1e-14, project, n_cg, log);
    for (int k = 0; k < 4; ++k) EXPECT_NEAR(toDouble(lambda[k]), level(k) * level(k), 1e-13);
    EXPECT_LT(n_cg, 2500) << "as slow as steepest descent";

    // The span holds 0.01, 0.04, 0.09 and 0.16, so 0.5 matches none and pair 2 must be marked
    // invalid. Its entry in lambda is still replaced by the eigenvalue 0.3 that H has in the span,
    // which is why the loop tests lambda[2] like the others.
    lambda[2] = 0.5; // no square of an eigenvalue in the span
    multi1d<bool> valid;
    fixMMev2Mev(H, lambda, psi, 4, 1e-8, 1e-10, 1e-14, valid, n_valid, n_jacob);
    EXPECT_EQ(n_valid, 3);
    for (int k = 0; k < 4; ++k) {
      EXPECT_EQ(valid[k], k != 2);
      EXPECT_NEAR(toDouble(lambda[k]), k % 2 ? -level(k) : level(k), 1e-12);
      EXPECT_LT(toDouble(eigenResidual(H, lambda[k], VectorSet(psi)[k])), 1e-6);
    }
    expectOrthonormal(VectorSet(psi).first(4), rb[1]);
    // The solver and the rotation to eigenvectors of H work on the odd sites, so the even half
    // must still have its starting bits.
    EXPECT_TRUE(sameBits(*psi.begin(), *before.begin(), rb[0]));
  }
}

// Neig is what the header claims, whatever is stored with it. The other Ritz numbers differ from
// each other, so a value read into the wrong field shows up.
KestrelWilsonRitz_t headerOf(const std::string& stem, int Neig)
{
  return {.version = 7,
          .fermion_action = "<FermAct>X</FermAct>",
          .state_info = "<StateInfo><a>1</a></StateInfo>",
          .nrow = Layout::lattSize(),
          .seed = 77,
          .ritz_params = {Neig, 0.1, 0.2, 0.3, true, 4, 0.5, 6, 7, 8, 9, 10},
          .cfg = {},
          .eigen_io = {EVEC_TYPE_PLOVER, stem, WRENIO_SINGLEFILE}};
}

// The vectors are random and belong to no operator, since storage is what is tested. The pairs go
// into the files stem_000 to stem_002, and the returned values are what the readers are compared
// with.
EigenInfo writeThreePairs(const std::string& stem)
{
  EigenInfo modes{realArray({0.1, -0.2, 0.3}), multi1d<LatticeFermion>(3), 6.5};
  for (LatticeFermion& v : modes.eigenvectors) gaussian(v);
  writeEigen(headerOf(stem, 3), modes.eigenvalues, modes.eigenvectors, modes.largestEigenvalue, WRENIO_SERIAL);
  return modes;
}

// This parses and builds no state, so it also takes elements that the constructor in stateFrom
// refuses, such as NWilsVec with Ritz.
OverlapStateInfo infoFrom(const std::string& elements)
{
  XMLReader xml = document("<S>" + elements + "</S>");
  OverlapStateInfo info;
  read(xml, "/S", info);
  return info;
}

// The constructor reads the elements under "/S" itself, so errors in the text, the interval and
// the eigenvector files all surface here.
OverlapConnectState stateFrom(const std::string& info)
{
  const GaugeField u = randomGauge();
  XMLReader xml = document("<S>" + info + "</S>");
  return OverlapConnectState(stateOf(u)->getFermBC(), u, xml, "/S", Diagonal(1));
}

std::string eig(const std::string& stem)
{
  return "<Eig><eigen_file_stem>" + stem + "</eigen_file_stem><eigen_volfmt>SINGLEFILE</eigen_volfmt></Eig>";
}
// Neig is absent because it is taken from NWilsVec.
const std::string ritz = "<Ritz><RsdR>1</RsdR><RsdA>2</RsdA><RsdZero>3</RsdZero><ProjApsiP>true</ProjApsiP><Ndummy>4"
                         "</Ndummy><GammaFactor>5</GammaFactor><MaxKS>6</MaxKS><MaxCG>7</MaxCG><MinKSIter>8</MinKSIter>"
                         "<MaxKSIter>9</MaxKSIter><Nrenorm>10</Nrenorm></Ritz>";
} // namespace

TEST(Eig, FindsAKnownSpectrumInFourAndFiveDimensions)
{
  start();
  checkSpectrum(Diagonal(1), Diagonal(2), 1);
  checkSpectrum(DiagonalArray(1), DiagonalArray(2), 3);
}

// The start vector has its one nonzero number at k = 0, so it is already an eigenvector, of length
// 2. Ritz must bring the length to 1 and take no step, even when n_min is 3.
TEST(Eig, AnExactEigenvectorNeedsNoIteration)
{
  start();
  for (int n_min : {0, 3}) {
    multi1d<LatticeFermion> psi(1);
    psi = zero;
    Layout::forEachSite([&](int i, const Coords& x) { numbersOf(psi[0].elem(i))[0] = 2 * (x == Coords{1, 0, 0, 0}); });
    // No correct result equals these start values, so an output left unset fails the checks.
    Real lambda, gradient = -1;
    int n_count = -1;
    // Scaling by -4 turns the eigenvalue 0.1 into -0.4. The length 2 and the factor -4 involve
    // powers of two and bring no rounding, so the results can be compared exactly.
    Ritz(lopscl<LatticeFermion, Real>(new Diagonal(1), -4), lambda, psi, 1, 0, 0, 0, 10, n_min, 9, 9, true, n_count,
         gradient, true, 1, 0.1);
    EXPECT_EQ(n_count, 0);
    EXPECT_EQ(toDouble(gradient), 0);
    EXPECT_EQ(toDouble(lambda), -0.4);
    expectOrthonormal(psi, rb[1]);
  }
}

// Seven orthonormal mixtures of the components k = 0 to 6 span a space that H maps into itself.
// Diagonalizing the 7 by 7 matrix of H there must therefore give eigenvectors up to rounding.
TEST(Eig, JacobiRecoversVectorsFromAnyMixture)
{
  start();
  const int N = 7;
  multi1d<LatticeFermion> v(N), Hv(N);
  const Diagonal H(1);
  for (int i = 0; i < N; ++i) { // random in the span of the N lowest
    gaussian(v[i]);
    Layout::forEachSite([&](int site, const Coords& x) {
      // At the one site kept, the numbers from 14 on are cleared, which leaves seven complex
      // components. Elsewhere everything is cleared.
      for (int n = x == Coords{1, 0, 0, 0} ? 2 * N : 0; n < 24; ++n) numbersOf(v[i].elem(site))[n] = 0;
    });
    // The second pass removes what rounding left after the first, as the tight bounds below need.
    // For i = 0 there is nothing to subtract.
    for (int twice = 0; twice < 2; ++twice) GramSchm(v[i], v, i, rb[1]);
    v[i] /= sqrt(norm2(v[i]));
    H(Hv[i], v[i], PLUS);
  }
  multi1d<Real> lambda(N);
  multi1d<Complex> off(N * (N - 1) / 2);
  for (int i = 0, k = 0; i < N; ++i) {
    lambda[i] = innerProductReal(v[i], Hv[i], rb[1]);
    // The matrix is Hermitian, so half of it is enough. The pair (i, j) lands at i(i-1)/2 + j, for
    // example (2, 1) at 2, and seven vectors fill 21 places.
    for (int j = 0; j < i; ++j) off[k++] = innerProduct(v[j], Hv[i], rb[1]);
  }
  EXPECT_LT(SN_Jacob(v, N, lambda, off, 1e-14, 50, rb[1]), 10);
  for (int k = 0; k < N; ++k) {
    // The pairs come back ordered by magnitude, not by value: 0.1, -0.2, 0.3 and so on.
    EXPECT_NEAR(toDouble(lambda[k]), k % 2 ? -level(k) : level(k), 1e-14);
    EXPECT_LT(toDouble(eigenResidual(H, lambda[k], v[k])), 1e-13);
  }
}

TEST(Eig, GramSchmidtTakesOnlyTheVectorsCounted)
{
  start();
  // The arguments are generic, so the same checks serve single fields and arrays of slices, and v
  // and psi are taken by value because both are changed here.
  const auto check = [](auto v, auto psi, auto project) {
    for (int i = 0; i < 3; ++i) { // orthonormal
      // x refers to the slices stored in v, so the projection and the scaling below change v in
      // place.
      const Slices x = VectorSet(v)[i];
      projectOut({x}, ConstVectorSet(v).first(i), rb[1]);
      const double norm = std::sqrt(overlaps({x.data(), 1, int(x.size())}, {x}, rb[1])[0].real());
      for (LatticeFermion& slice : x) slice *= 1 / norm;
    }
    const auto before = psi;
    // Two vectors of psi are projected against one of v. As v is orthonormal, removing v[0] leaves
    // the overlaps with v[1] and v[2] alone: of the nine overlaps two become zero and seven keep
    // their value.
    project(psi, 2, v, 1, rb[1]);
    for (int j = 0; j < 3; ++j)
      for (int i = 0; i < 3; ++i) {
        const auto overlap = [&](ConstVectorSet x) { return overlaps(v, {x[j]}, rb[1])[i]; };
        EXPECT_LT(std::abs(overlap(psi) - (j < 2 && i < 1 ? 0 : overlap(before))), 1e-12) << i << " " << j;
      }
    project(psi, v, rb[1]);
    for (int j = 0; j < 3; ++j)
      for (const auto c : overlaps(v, {VectorSet(psi)[j]}, rb[1])) EXPECT_LT(std::abs(c), 1e-12);
    EXPECT_TRUE(sameBits(*psi.begin(), *before.begin(), rb[0]));
  };
  multi1d<LatticeFermion> v(3), psi(3);
  for (int i = 0; i < 3; ++i) gaussian(v[i]), gaussian(psi[i]);
  // An overloaded function cannot be passed by name to a generic parameter, so the lambda leaves
  // the choice of overload to the call.
  check(v, psi, [](auto&&... arguments) { GramSchm(arguments...); });
  check(randomSet(3, 2), randomSet(3, 2), [](auto&&... arguments) { GramSchmArray(arguments...); });
}

TEST(Eig, GramSchmidtOfOneVectorInEveryForm)
{
  start();
  multi1d<LatticeFermion> v(2); // orthonormal as two vectors, and with the factor below as one of two slices
  // Opposite chiral parts are orthogonal, so dividing each by its length is enough to make the
  // pair orthonormal.
  v[0] = chiralProjectPlus(randomFermion());
  v[1] = chiralProjectMinus(randomFermion());
  for (LatticeFermion& x : v) x /= sqrt(norm2(x));
  const LatticeFermion sum = v[0] + 3 * v[1];
  LatticeFermion psi = sum;
  GramSchm(psi, v[1], all);
  EXPECT_LT(maxDifference(psi, v[0]), 1e-14);
  psi = sum;
  GramSchm(psi, v, all);
  EXPECT_LT(toDouble(norm2(psi)), 1e-28);

  multi2d<LatticeFermion> rows(2, 2); // (v0, v1) and (v0, -v1)
  const VectorSet row(rows);
  multi1d<LatticeFermion> first(2), five(2);
  for (int n = 0; n < 2; ++n) {
    first[n] = row[0][n] = std::sqrt(0.5) * v[n];
    row[1][n] = (1 - 2 * n) * first[n];
  }
  // The squared norm starts at 1 + 9 = 10. The overlap with first is (1 + 3) / sqrt(2), whose
  // square 8 leaves 2; with the second row it is (1 - 3) / sqrt(2), whose square 2 leaves 0. five
  // is refilled on each call because the projection works in place.
  const auto remainder = [&](const auto&... against) { // of (v0, 3 v1)
    five[0] = v[0];
    five[1] = 3 * v[1];
    GramSchmArray(five, against..., all);
    return toDouble(norm2(five));
  };
  EXPECT_NEAR(remainder(first), 2, 1e-13);
  EXPECT_NEAR(remainder(rows, 1), 2, 1e-13);
  EXPECT_NEAR(remainder(rows), 0, 1e-13);

  // Vectors that are not orthogonal are taken one after the other.
  row[1][0] = v[0];
  row[1][1] = zero;
  // The first row leaves (-v0, v1), and removing (v0, 0) from that leaves (0, v1) with squared
  // norm 1. Overlaps taken from the starting vector would give (-2 v0, v1) and 5.
  EXPECT_NEAR(remainder(rows), 1, 1e-13);
  v[1] = std::sqrt(0.5) * (v[0] + v[1]);
  psi = sum;
  GramSchm(psi, v, all);
  // Removing v[0] leaves 3 times the old v[1]. The square of its overlap with the new v[1] is 4.5,
  // and 9 - 4.5 remains.
  EXPECT_NEAR(toDouble(norm2(psi)), 4.5, 1e-13);
}

// An admixture of 1e-6 is tolerated and one of 1e-4 is not. A zero field, which has neither part,
// counts as CH_MINUS.
TEST(Eig, ChiralityOfAField)
{
  start();
  const LatticeFermion x = randomFermion(), plus = chiralProjectPlus(x), minus = chiralProjectMinus(x);
  EXPECT_EQ(isChiralVector(x), CH_NONE);
  EXPECT_EQ(isChiralVector(plus + 1e-6 * minus), CH_PLUS);
  EXPECT_EQ(isChiralVector(plus + 1e-4 * minus), CH_NONE);
  EXPECT_EQ(isChiralVector(minus), CH_MINUS);
  EXPECT_EQ(isChiralVector(zero), CH_MINUS);
}

using EigenFiles = ScratchTest;
TEST_F(EigenFiles, GiveBackAsManyPairsAsAreAskedForAndThere)
{
  start();
  const std::string stem = path("ev");
  const EigenInfo written = writeThreePairs(stem);
  // Three pairs are stored, so asking for 10 gives 3. Neig in the header read back is the number
  // delivered, not the 3 that was written.
  for (const auto& [asked, got] : {std::pair{2, 2}, {10, 3}}) {
    KestrelWilsonRitz_t header;
    EigenInfo modes;
    readEigen(header, modes.eigenvalues, modes.eigenvectors, modes.largestEigenvalue, stem, asked, WRENIO_SERIAL);
    // The loop below indexes up to got, so a wrong size has to end the test here.
    ASSERT_EQ(modes.eigenvectors.size(), got);
    EXPECT_EQ(header.ritz_params.Neig, got);
    EXPECT_EQ(header.ritz_params.MaxCG, 9);
    EXPECT_TRUE(header.state_info.starts_with("<StateInfo>"));
    EXPECT_EQ(toDouble(modes.largestEigenvalue), 6.5);
    for (int i = 0; i < got; ++i) {
      EXPECT_EQ(toDouble(modes.eigenvalues[i]), toDouble(written.eigenvalues[i]));
      EXPECT_TRUE(sameBits(modes.eigenvectors[i], written.eigenvectors[i]));
    }
  }
  // Numbers are padded to three digits, and longer ones are not cut.
  EXPECT_EQ(numberedName("ev", 7) + numberedName("", 42) + numberedName("", 1234), "ev_007_042_1234");

  // The loaded pairs override the ApproxMin of 3: the lower end becomes 0.2, the magnitude of the
  // second eigenvalue -0.2, and the upper end the stored 6.5.
  const OverlapConnectState state = stateFrom("<NWilsVec>2</NWilsVec><ApproxMin>3</ApproxMin>" + eig(stem));
  EXPECT_EQ(toDouble(state.getApproxMin()), 0.2);
  EXPECT_EQ(toDouble(state.getApproxMax()), 6.5);
  EXPECT_TRUE(sameBits(state.getEvecsLo()[1], written.eigenvectors[1]));
}

TEST_F(EigenFiles, AHeaderWithoutPairsGivesNone)
{
  start();
  XMLBufferWriter file_xml, eval, evec;
  push(file_xml, "WilsonRitzEigen");
  // The file is put together by hand so that its header can claim -1 pairs while a complete pair 0
  // follows. The name ev_000 must fit the stem given to eig().
  write(file_xml, "InputParams", headerOf("", -1));
  write(file_xml, "lambda_hi", 6.5);
  pop(file_xml);
  write(eval, "record_eval", "<eval_num>0</eval_num>");
  write(evec, "record_evec", "<evec_num>0</evec_num>");
  WrenFileWriter file(file_xml, path("ev_000"), WRENIO_SINGLEFILE, WRENIO_SERIAL);
  write(file, eval, Real(0.1));
  write(file, evec, randomFermion());
  close(file);
  EXPECT_THROW(stateFrom("<NWilsVec>2</NWilsVec>" + eig(path("ev"))), std::string); // no eigenvalues
}

TEST_F(EigenFiles, TheOlderLayout)
{
  start();
  // One node writes the text, as several would collide on the same file.
  if (Layout::primaryNode())
    std::ofstream(path("ev.xml")) << "<Eigenvalues><lambda_lo>-0.5</lambda_lo><lambda_hi>6</lambda_hi></Eigenvalues>";
  const LatticeFermion v = randomFermion();
  BinaryWriter file(path("ev_000"));
  write(file, v, SiteOrder{.checkerboards = true});
  // The file must be closed before it is read, or buffered data could be missing.
  file.close();

  EigenInfo modes;
  readEigenSmew(modes.eigenvalues, modes.eigenvectors, modes.largestEigenvalue, 1, path("ev"));
  EXPECT_EQ(toDouble(modes.eigenvalues[0] * modes.largestEigenvalue), -3);
  EXPECT_TRUE(sameBits(modes.eigenvectors[0], v));
}

// Without eigenvectors the upper end defaults to 8, which is why a lower end of 9 is refused, as
// is a negative one. Ritz elements are harmless while no vectors are asked for.
TEST(OverlapState, IntervalsAndTheirRecord)
{
  start();
  EXPECT_EQ(toDouble(stateFrom("").getApproxMax()), 8);
  EXPECT_EQ(toDouble(stateFrom("<ApproxMin>0.5</ApproxMin>" + ritz).getApproxMin()), 0.5);
  EXPECT_THROW(stateFrom("<ApproxMin>9</ApproxMin>"), std::string);
  EXPECT_THROW(stateFrom("<ApproxMin>-0.1</ApproxMin>"), std::string);

  // Writing and reading back shows that the record holds enough to rebuild the info.
  const auto echo = [](const std::string& elements) {
    XMLBufferWriter out;
    write(out, "T", infoFrom(elements));
    XMLReader written(out);
    OverlapStateInfo again;
    read(written, "/T", again);
    return again;
  };
  EXPECT_EQ(echo("<NWilsVec>12</NWilsVec>" + ritz).getRitzParams().Neig, 12);
  EXPECT_EQ(echo("<NWilsVec>12</NWilsVec>" + ritz).getRitzParams().MinKSIter, 8);
  EXPECT_EQ(echo("<NWilsVec>12</NWilsVec>" + eig("ev")).getEigenIO().eigen_file_stem, "ev");
  const OverlapStateInfo interval = echo("<ApproxMin>0.5</ApproxMin><ApproxMax>6</ApproxMax>");

  const GaugeField u = randomGauge();
  const auto bc = stateOf(u)->getFermBC();
  const auto ends = [](const OverlapConnectState& state) {
    return std::pair(toDouble(state.getApproxMin()), toDouble(state.getApproxMax()));
  };
  EXPECT_EQ(ends({bc, u, interval, Diagonal(1)}), std::pair(0.5, 6.0));
  // Ends passed along with the eigenpairs are kept as given: they are not put in order, and the
  // largest eigenvalue 7 does not replace them.
  EXPECT_EQ(ends({bc, u, realArray({0.1}), multi1d<LatticeFermion>(1), 7, 2, 1}), std::pair(2.0, 1.0));
}

#define STATE_REFUSES(name, info, text)                                                                                \
  FATAL_TEST(OverlapState, name, text)                                                                                 \
  {                                                                                                                    \
    start();                                                                                                           \
    stateFrom(info);                                                                                                   \
  }
// A positive NWilsVec needs exactly one of Eig and Ritz. Eig leads to reading files, while Ritz is
// parsed in full and then refused.
STATE_REFUSES(MalformedInterval, "<ApproxMax>wide</ApproxMax>", "Caught exception : ")
STATE_REFUSES(Both, "<NWilsVec>2</NWilsVec>" + ritz + eig("x"), "Cannot specify both Eig and Ritz")
STATE_REFUSES(Neither, "<NWilsVec>2</NWilsVec>", "Must specify either Eig")
STATE_REFUSES(Computing, "<NWilsVec>2</NWilsVec>" + ritz, "Recomputation of eigensystem not yet implemented")
STATE_REFUSES(IncompleteRitz, "<NWilsVec>2</NWilsVec><Ritz/>", "Caught exception: ")
STATE_REFUSES(IncompleteEig, "<NWilsVec>2</NWilsVec><Eig/>", "eigen_file_stem")
STATE_REFUSES(Negative, "<NWilsVec>-2</NWilsVec>" + eig("x"), "How do I do that?")

FATAL_TEST(EigenFiles, PairOutOfPlace, "Error: index and eig_index dont match lo = 1 eig_index = 2")
{
  start();
  const std::string stem = fatalCaseFile("ev");
  writeThreePairs(stem);
  // The file of pair 2 replaces that of pair 1. The number stored inside no longer fits the place,
  // and since two pairs are asked for, the absent _002 is not reached.
  if (Layout::primaryNode()) std::filesystem::rename(stem + "_002", stem + "_001");
  stateFrom("<NWilsVec>2</NWilsVec>" + eig(stem));
}

FATAL_TEST(EigenFiles, NoPlaceToWrite, "/no/such/folder/ev_000")
{
  start();
  writeThreePairs("/no/such/folder/ev");
}

FATAL_TEST(OverlapState, NeverRead, "OverlapStateInfo not inited") { OverlapStateInfo().getNWilsVec(); }

FATAL_TEST(EigenFiles, HeaderWithoutState, "Caught exception : ")
{
  start();
  // With no pairs to store, the refusal can come from the header alone.
  KestrelWilsonRitz_t header = headerOf("ev", 0);
  header.state_info = "<Other/>";
  writeEigen(header, {}, {}, 1, WRENIO_SERIAL);
}

// elements must be a string literal, since it is joined to its neighbours by the compiler. The
// temporary stream closes at the end of its statement, so the text is complete before it is read.
#define OLDER_LAYOUT_REFUSES(name, elements, text)                                                                     \
  FATAL_TEST(EigenFiles, name, text)                                                                                   \
  {                                                                                                                    \
    start();                                                                                                           \
    std::ofstream(fatalCaseFile("ev.xml")) << "<Eigenvalues><lambda_lo>1 2</lambda_lo>" elements "</Eigenvalues>";     \
    EigenInfo modes;                                                                                                   \
    readEigenSmew(modes.eigenvalues, modes.eigenvectors, modes.largestEigenvalue, 3, fatalCaseFile("ev"));             \
  }
OLDER_LAYOUT_REFUSES(NoLargestEigenvalue, "", "Caught exception : ")
OLDER_LAYOUT_REFUSES(AnotherCount, "<lambda_hi>6</lambda_hi>", "Neig = 3but read 2")
