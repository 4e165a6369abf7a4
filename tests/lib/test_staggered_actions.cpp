// The asqtad and Klein-Gordon actions: links, operators, solves.
#include "test_staggered.h"

#include "actions/ferm/fermacts/fermacts_aggregate_s.h"
#include "actions/ferm/fermacts/klein_gordon_fermact_s.h"
#include "actions/ferm/invert/invcg1.h"
#include "actions/ferm/invert/invcg2.h"
#include "actions/ferm/linop/asqtad_hop_s.h"
#include "actions/ferm/linop/asqtad_links_s.h"
#include "meas/inline/hadron/inline_stag_to_wils.h"
#include "meas/inline/hadron_s/inline_hadron_aggregate_s.h"
#include "meas/inline/inline_measurement.h"
#include "util/ferm/transf.h"

namespace {
// The reference for the optimised hop, built from shifts of whole fields. Forward terms take the
// link at the site itself. Backward terms multiply by the adjoint link first and shift afterwards,
// so that the link comes from the neighbour. No staggered phase appears because the links of the
// state already carry it.
Quark plainHop(const AsqtadConnectStateBase& state, const Quark& psi)
{
  const auto thrice = [](Quark f, int side, int mu) {
    for (int k = 0; k < 3; ++k) f = shift(f, side, mu);
    return f;
  };
  const GaugeField &F = state.getFatLinks(), &T = state.getTripleLinks();
  Quark chi = zero;
  for (int mu = 0; mu < Nd; ++mu)
    chi += F[mu] * shift(psi, FORWARD, mu) + T[mu] * thrice(psi, FORWARD, mu) - shift(adj(F[mu]) * psi, BACKWARD, mu) -
           thrice(adj(T[mu]) * psi, BACKWARD, mu);
  return chi;
}

// With unit links every path of the smearing is the identity, so each link reduces to a number
// times its phase. The boundary is periodic in all directions, which keeps further signs out of
// the comparison.
TEST(Asqtad, LinksOfTheUnitField)
{
  setLattice();
  for (const double u0 : {1.0, 0.9}) {
    const Handle<AsqtadConnectState> state(asqtad(0.1, u0, {1, 1, 1, 1}).createState(unitGauge()));
    // A path longer by two links gets one more factor t. For u0 = 1 this gives 5/8 + 6/16 + 0 +
    // 48/384 = 1.125, and with the triple link -1/24 the sum fat + 3 * triple is 1. For u0 = 0.9,
    // t is about 1.235 and fat about 1.323.
    const double t = 1 / (u0 * u0), fat = 5. / 8 + 6 * t / 16 + (24. / 64 - 6. / 16) * t * t + 48 * t * t * t / 384;
    for (int mu = 0; mu < Nd; ++mu) {
      const LatticeColorMatrix alpha = StagPhases::alpha(mu) * unitGauge()[mu];
      // The plain links are only multiplied by a sign, so they have to agree exactly. The two
      // others go through sums and get a tolerance.
      EXPECT_EQ(maxDifference(state->getLinks()[mu], alpha), 0);
      EXPECT_LT(maxDifference(state->getFatLinks()[mu], LatticeColorMatrix(fat * alpha)), 1e-14);
      EXPECT_LT(maxDifference(state->getTripleLinks()[mu], LatticeColorMatrix(-t / 24 * alpha)), 1e-15);
    }
  }
}

// On eight nodes a node holds one slice or two, and the long hop passes over its neighbours.
TEST(Asqtad, HopIsThatOfShiftsAndTheSameOnEveryGrid)
{
  setLattice();
  // The grid is process-wide and changes inside onEveryGridOf, so it is kept here and declared
  // again at the end for the tests that follow.
  const Coords usualGrid = toCoords(Layout::logicalSize());
  for (const Coords lattice : {Coords{8, 2, 4, 8}, Coords{4, 8, 6, 16}}) {
    // It outlives the lambda, so each grid is compared with the one before it. On the first grid
    // value_or supplies the fingerprint of chi itself, and the check passes trivially.
    std::optional<std::array<double, 4>> bits;
    onEveryGridOf(lattice, [&] {
      const Handle<AsqtadConnectState> state(asqtad(0.1, 0.9).createState(randomGauge()));
      WrenStaggeredDslash D;
      D.create(state);
      const Quark psi = noise<Quark>(), before = noise<Quark>(), expected = plainHop(*state, psi);
      // One call writes the sites of checkerboard cb only and reads those of the other, as hops of
      // one and of three links both change the parity. The old content on the other half must
      // survive bit for bit.
      for (int cb = 0; cb < 2; ++cb) {
        Quark chi = before;
        D.apply(chi, psi, MINUS, cb);
        // The hop is antihermitian, so MINUS gives the negative of the reference, which is written
        // for PLUS.
        EXPECT_LT(maxDifference(chi, Quark(-expected), rb[cb]), 1e-13);
        EXPECT_TRUE(sameBits(chi, before, rb[1 - cb]));
      }
      Quark chi;
      D(chi, psi, PLUS);
      EXPECT_LT(maxDifference(chi, expected), 1e-13);
      // Equal up to rounding is not enough here: the order of the additions at a site may not
      // depend on how the lattice is divided among the nodes.
      EXPECT_EQ(fingerprint(chi), bits.value_or(fingerprint(chi)));
      bits = fingerprint(chi);
    });
  }
  Skua_declare_logical_topology(usualGrid.data(), Nd);
}

// Also where the way back leads to the node of the way there, or where one site is several neighbours.
TEST(Asqtad, HopThereAndBackIsTwoHops)
{
  setLattice();
  const Coords usualGrid = toCoords(Layout::logicalSize());
  onEveryGridOf(Coords{8, 2, 4, 8}, [] {
    const Handle<AsqtadConnectState> state(asqtad(0.1, 0.9).createState(randomGauge()));
    WrenStaggeredDslash D;
    D.create(state);
    constexpr int columns = 5;
    std::vector<Quark> psi(columns), before(columns), chi(columns);
    for (int c = 0; c < columns; ++c) gaussian(psi[c]), gaussian(before[c]);
    for (int cb = 0; cb < 2; ++cb) {
      // The sum starts from noise and not from zero, which shows that addNormal adds to what is
      // there.
      LaneStaggeredFermion sum(rb[1 - cb], before);
      LaneReals norm(columns);
      // The hop goes from 1 - cb to cb and back. The norm is that of the field halfway, on cb, and
      // is a sum over this node until globalSums is called.
      state->hop().addNormal(sum, LaneStaggeredFermion(rb[1 - cb], psi), cb, norm);
      sum.unpack(chi);
      const std::vector<double> norms = norm.globalSums();
      for (const int c : {0, columns - 1}) {
        // It has to be zero everywhere, because apply fills cb alone and norm2 runs over both
        // checkerboards.
        Quark hops = zero;
        D.apply(hops, psi[c], PLUS, cb);
        EXPECT_NEAR(norms[c] / toDouble(norm2(hops)), 1, 1e-13);
        // Source and target may be the same field: the call reads cb and writes 1 - cb. Afterwards
        // hops still holds the halfway field on cb, so the comparison is restricted to 1 - cb.
        D.apply(hops, hops, MINUS, 1 - cb);
        EXPECT_LT(maxDifference(chi[c], Quark(before[c] + hops), rb[1 - cb]), 1e-12);
      }
    }
  });
  Skua_declare_logical_topology(usualGrid.data(), Nd);
}

// The adjoint is tested by (b, M a) = (M^dag b, a) with independent noise, and the product by
// applying M and then its adjoint.
TEST(Asqtad, MinusIsTheAdjointAndMdagMTheirProduct)
{
  setLattice();
  const AsqtadFermAct S = asqtad(0.3);
  const State state(S.createState(randomGauge()));
  const Handle<LinearOperator<Quark>> M(S.linOp(state)), MdagM(S.lMdagM(state));
  const Quark a = noise<Quark>(), b = noise<Quark>();
  // normal is filled with b beforehand, so that the check of rb[1] can tell whether the even
  // operator wrote to odd sites.
  Quark Ma, Mdagb, product, normal = b;
  (*M)(Ma, a, PLUS);
  (*M)(Mdagb, b, MINUS);
  // localNorm2 is a squared modulus, so 1e-20 allows a difference of 1e-10 between the two inner
  // products.
  EXPECT_LT(toDouble(localNorm2(innerProduct(b, Ma) - innerProduct(Mdagb, a))), 1e-20);

  (*M)(product, Ma, MINUS);
  (*MdagM)(normal, a, PLUS);
  EXPECT_LT(maxDifference(normal, product, rb[0]), 1e-12);
  EXPECT_TRUE(sameBits(normal, b, rb[1]));
  // The count is for the sites of this node, not for the whole lattice.
  EXPECT_EQ(M->nFlops(), 573u * Layout::sitesOnNode());
}

// Each column of a block solve is compared with a solve of its own and with plain conjugate
// gradients on the full and on the even lattice. Both signs of the mass are run, as M^dag M
// depends on its square alone but the solution does not.
TEST(Asqtad, EvenOddSolveIsTheFullOneAndColumnsDoNotMeet)
{
  setLattice(4, 4, 4, 8);
  for (const double Mass : {0.3, -0.3}) {
    const AsqtadFermAct S = asqtad(Mass);
    const State state(S.createState(randomGauge()));
    const StaggeredSolver solver = solverOf(S, state);
    const Handle<LinearOperator<Quark>> M(S.linOp(state)), MdagM(S.lMdagM(state));

    // More than travel together. One is zero, and one starts near its solution and so stops early.
    const int n = solver->columnsAtOnce() + 2;
    std::vector<Quark> chi(n), psi(n, Quark(zero));
    for (Quark& source : chi) gaussian(source);
    chi[1] = zero;
    (*solver)(psi[2], chi[2]);
    psi[2] += 1e-6 * noise<Quark>();
    // solveColumns overwrites psi, and the single solves below have to start from the same guesses
    // for their iteration counts to be comparable.
    const std::vector<Quark> guess = psi;
    const auto results = solver->solveColumns(psi, chi);
    // Source and guess are both zero, so this column is finished before the first iteration while
    // its neighbours go on.
    EXPECT_EQ(results[1].n_count, 0);
    EXPECT_LT(results[2].n_count, results[0].n_count);

    for (const int c : {0, 1, 2, n - 1}) {
      // alone and even start from the guess of the column. full starts from zero, so its agreement
      // shows that the result does not depend on the guess.
      Quark alone = guess[c], Mdagchi, full = zero, even = guess[c];
      EXPECT_EQ((*solver)(alone, chi[c]).n_count, results[c].n_count);
      EXPECT_LT(maxDifference(alone, psi[c]), 1e-12);

      (*M)(Mdagchi, chi[c], MINUS);
      InvCG2(*M, Mdagchi, full, 1e-13, 1000);
      EXPECT_LT(maxDifference(full, psi[c]), 1e-9);
      // This even-site solve of the normal equations follows the same iteration, but rounding may
      // move the point where it stops by one.
      EXPECT_NEAR(InvCG1(*MdagM, Mdagchi, even, 1e-12, 1000).n_count, results[c].n_count, 1);

      (*M)(full, psi[c], PLUS);
      // The residual reported is the absolute norm of M psi - chi on both checkerboards, not one
      // divided by the norm of the source.
      EXPECT_NEAR(toDouble(results[c].resid), std::sqrt(toDouble(norm2(full - chi[c]))), 1e-14);
    }
  }
}

// Direction 2 is taken as time, so that code which assumes direction 3 is noticed. The hops in the
// other directions get the factor nu / xi_0 = 1.5 / 2.5 = 0.6.
AnisoParam_t anisotropy() { return {.anisoP = true, .t_dir = 2, .xi_0 = 2.5, .nu = 1.5}; }

// On unit links a plane wave is an eigenvector, with eigenvalue 0.2 plus a factor times 1 - cos(p)
// for each direction. That factor is 1, or 0.6 for the directions other than 2 in the anisotropic
// case.
TEST(KleinGordon, PlaneWaves)
{
  setLattice();
  for (const AnisoParam_t& aniso : {AnisoParam_t(), anisotropy()}) {
    LatticeReal phase = zero;
    double eigenvalue = 0.2;
    for (int mu = 0; mu < Nd; ++mu) {
      // The field is antiperiodic in direction 3, where p times the extent is therefore 3 pi, and
      // the wave changes its sign on crossing the boundary. In the other directions it is 2 pi.
      const double p = twopi * (mu == 3 ? 1.5 : 1) / Layout::lattSize()[mu];
      phase += p * Layout::latticeCoordinate(mu);
      eigenvalue += (aniso.anisoP && mu != 2 ? 0.6 : 1) * (1 - std::cos(p));
    }
    // The sum over the lattice gives one random colour vector for all sites, so only the phase
    // depends on the position.
    const Quark wave = cmplx(cos(phase), sin(phase)) * StaggeredFermion(sum(noise<Quark>()) / 50);
    Quark chi;
    // The eigenvalue is real, so MINUS has to give the same as PLUS would.
    KleinGordonLinOp(State((*creatorWith({1, 1, 1, -1}))(unitGauge())), 0.2, aniso)(chi, wave, MINUS);
    EXPECT_LT(maxDifference(chi, Quark(eigenvalue * wave)), 1e-12);
  }
}

// chi^dag M psi is linear in U and in U^dag, and the derivative is that by U.
TEST(KleinGordon, Derivative)
{
  setLattice();
  const Quark chi = noise<Quark>(), psi = noise<Quark>();
  const auto op = [](const GaugeField& u) {
    return KleinGordonLinOp(State((*creatorWith({1, 1, 1, 1}))(u)), 0.2, anisotropy());
  };
  // Scaling the links by z scales U by z and U^dag by its conjugate. The form is then A + z B +
  // conj(z) C, where B is the part linear in U.
  const auto form = [&](const GaugeField& u, const Complex& z) {
    GaugeField zu = u;
    for (auto& link : zu) link *= z;
    Quark Mpsi;
    op(zu)(Mpsi, psi, PLUS);
    return innerProduct(chi, Mpsi);
  };
  const GaugeField u = randomGauge();
  const Complex i = cmplx(Real(0), Real(1));
  GaugeField F;
  op(u).deriv(F, chi, psi, PLUS);
  // This isolates B. form(1) - form(-1) is 2B + 2C, and -i times form(i) - form(-i) is 2B - 2C.
  // Their sum is 4B, A has dropped out, and the factor 0.25 leaves B.
  Complex difference = 0.25 * (form(u, 1) - form(u, -1) - i * (form(u, i) - form(u, -i)));
  // As B is linear in U, multiplying the derivative by the links and taking the trace has to give
  // back B itself.
  for (int mu = 0; mu < Nd; ++mu) difference -= sum(trace(u[mu] * F[mu]));
  EXPECT_LT(toDouble(localNorm2(difference)), 1e-18);
}

// (psi, M^dag M psi) has to equal the squared norm of M psi. The ratio makes the tolerance
// independent of the volume.
TEST(KleinGordon, NormalOperator)
{
  setLattice();
  KleinGordonFermActParams param;
  param.Mass = 0.25;
  const KleinGordonFermAct S(creatorWith({1, 1, 1, -1}), param);
  const State state(S.createState(randomGauge()));
  const Quark psi = noise<Quark>();
  Quark Mpsi, MdagMpsi;
  (*Handle(S.linOp(state)))(Mpsi, psi, PLUS);
  (*Handle(S.lMdagM(state)))(MdagMpsi, psi, PLUS);
  EXPECT_NEAR(toDouble(innerProductReal(psi, MdagMpsi) / norm2(Mpsi)), 1, 1e-12);
}

// The program has no solver of staggered normal equations. One that a caller registers gets M, not M^dag M.
template <class SolverFactory, auto make> void checkSolverFactory()
{
  setLattice();
  StaggeredTypeFermActsEnv::registerAll();
  const AsqtadFermAct S = asqtad(0.3);
  const State state(S.createState(unitGauge()));
  // This comes after registerAll, so it shows that even the complete registration leaves the name
  // unknown, which is reported by throwing a string.
  EXPECT_THROW((S.*make)(state, {"<I/>", "CG_INVERTER", "/I"}), std::string);

  // Being static, it can be set by a lambda without a capture. Each instantiation of the template
  // has its own.
  static bool gotM = false;
  SolverFactory::Instance().registerObject("OWN", [](XMLReader&, const std::string&, Handle<LinearOperator<Quark>> A) {
    gotM = dynamic_cast<const AsqtadLinOp*>(&*A);
    // decltype does not evaluate the call, so nothing recurses: the factory hands back an empty
    // object of the type that make returns.
    return decltype((S.*make)(state, {}))();
  });
  (S.*make)(state, {"<I/>", "OWN", "/I"});
  EXPECT_TRUE(gotM);
}
// The two instantiations cover the solver for one shift and that for several, each with its own
// factory.
TEST(StaggeredActions, SolversOfNormalEquations)
{
  checkSolverFactory<MdagMSystemSolverFactory<Quark>, &AsqtadFermAct::invMdagM>();
  checkSolverFactory<MdagMMultiSystemSolverFactory<Quark>, &AsqtadFermAct::mInvMdagM>();
}

TEST(StaggeredActions, ParametersReadBack)
{
  KleinGordonFermActParams isotropic, anisotropic;
  // 0.25, 2.5 and the 0.75 below are exact in binary, so they can be compared for equality after
  // the way through text.
  anisotropic.Mass = 0.25, anisotropic.anisoParam = anisotropy();
  AsqtadFermActParams improved;
  improved.Mass = 0.5, improved.u0 = 0.75;
  XMLBufferWriter out;
  push(out, "all");
  write(out, "a", isotropic), write(out, "b", anisotropic), write(out, "c", improved);
  pop(out);
  XMLReader in(out);
  // Without anisotropy the group is left out, and the mass is the only child.
  EXPECT_EQ(in.count("/all/a/*"), 1);
  EXPECT_EQ(toDouble(KleinGordonFermActParams(in, "/all/b").anisoParam.xi_0), 2.5);
  EXPECT_EQ(toDouble(AsqtadFermActParams(in, "/all/c").u0), 0.75);
}

// Without the hadron family the name "APPLY_FERM_STATE" is free, and the staggered measurement can be made.
TEST(StaggeredActions, StateMeasurement)
{
  setLattice();
  EXPECT_TRUE(InlineStaggeredHadronAggregateEnv::registerAll());
  EXPECT_TRUE(StaggeredTypeFermActsEnv::registerAll());
  GaugeField u = randomGauge();
  XMLBufferWriter record, out;
  write(record, "made", "here");
  storeObject("u", u, "gauge", record);
  std::istringstream text("<m><Param><version>1</version><FermState><Name>SIMPLE_FERM_STATE</Name>"
                          "<boundary>1 -1 1 0</boundary></FermState></Param>"
                          "<NamedObject><gauge_id>u</gauge_id><output_id>v</output_id></NamedObject></m>");
  XMLReader in(text);
  (*Handle<AbsInlineMeasurement>(InlineMeasurementFactory::Instance().createObject("APPLY_FERM_STATE", in, "/m")))(0,
                                                                                                                   out);
  // The same boundary is applied here directly. Its factors are 1, -1 and 0, so the stored field
  // has to agree in every bit.
  creatorWith({1, -1, 1, 0})->getBC().modify(u);
  for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(TheNamedObjMap::Instance().getData<GaugeField>("v")[mu], u[mu]));
}

// Runs a measurement on the staggered field "q" with this record, which no input file can bring about.
void measureOn(const std::string& root, const std::string& content, const std::string& name, const std::string& entry)
{
  // The order matters: fields need the lattice, and the name has to be registered before
  // createObject looks it up.
  setLattice(4, 4, 4, 4);
  InlineStaggeredHadronAggregateEnv::registerAll();
  InlineStagToWilsEnv::registerAll();
  XMLBufferWriter record, out;
  write(record, root, content);
  // The entries refer to these two objects by the names "unit" and "q". Both get the same record.
  storeObject("unit", unitGauge(), "gauge", record);
  storeObject("q", noise<Prop>(), "quark", record);
  std::istringstream text("<m>" + entry + "</m>");
  XMLReader in(text);
  (*Handle<AbsInlineMeasurement>(InlineMeasurementFactory::Instance().createObject(name, in, "/m")))(0, out);
}

// The mass, u0 and the periodic state have to match the asqtad(0.5, 1, {1, 1, 1, 1}) with which
// SequentialSource checks the solution.
const std::string solveParam =
    "<version>10</version><quarkSpinType>FULL</quarkSpinType><obsvP>false</obsvP><FermionAction><FermAct>ASQTAD"
    "</FermAct><Mass>0.5</Mass><u0>1</u0><FermState><Name>PERIODIC_FERM_STATE</Name></FermState></FermionAction>"
    "<InvertParam><invType>CG_INVERTER</invType><RsdCG>1e-12</RsdCG><MaxCG>500</MaxCG></InvertParam>";
void solveOn(const std::string& root, const std::string& content)
{
  measureOn(
      root, content, "PROPAGATOR_STAG",
      "<Param>" + solveParam +
          "</Param><NamedObject><gauge_id>unit</gauge_id><source_id>q</source_id><prop_id>p</prop_id></NamedObject>");
}

const std::string forwardProps = "<ForwardProps><elem><ForwardProp>" + solveParam +
                                 "</ForwardProp><PropSource><version>6</version><Source>"
                                 "<SourceType>POINT_SOURCE</SourceType><j_decay>3</j_decay><t_source>0</t_source></"
                                 "Source></PropSource></elem></ForwardProps>";

// A sequential source must lead to a record with the solve first, then the source, then the
// forward propagators.
TEST(StaggeredRecords, SequentialSource)
{
  solveOn("SequentialSource", "<SeqSource><version>2</version><SeqSource><SeqSourceType>pion</SeqSourceType><t_sink>2</"
                              "t_sink><sink_mom>0 0 0</sink_mom><j_decay>3</j_decay></SeqSource></SeqSource>" +
                                  forwardProps);
  NamedObjectMap& store = TheNamedObjMap::Instance();
  XMLReader record;
  store.get("p").getRecordXML(record);
  // The count excludes further children, and the query after it fixes the order of the three.
  EXPECT_EQ(record.count("/SequentialProp/*"), 3);
  EXPECT_EQ(record.count("/SequentialProp[*[1]/self::SeqProp and *[2]/self::SeqSource and *[3]/self::ForwardProps]"),
            1);

  Quark chi, psi = zero, stored;
  // One colour is enough for the comparison; 2 is the last, which a loop ending too soon would
  // miss.
  PropToFerm(store.getData<Prop>("q"), chi, 2);
  PropToFerm(store.getData<Prop>("p"), stored, 2);
  (*solverOf(asqtad(0.5, 1, {1, 1, 1, 1}), unitGauge()))(psi, chi);
  EXPECT_LT(maxDifference(stored, psi), 1e-10);
}

// The record is well formed but has no source header, which must end the run with the name of the
// measurement in the message.
FATAL_TEST(StaggeredRecords, SourceWithoutHeader, "PROPAGATOR_STAG: error extracting source_header: ")
{
  solveOn("MakeSource", "<RNG/>");
}
// Here the forward propagators are present, and the sequential source alone is absent.
FATAL_TEST(StaggeredRecords, SequentialSourceWithoutHeader, "PROPAGATOR_STAG: error extracting source_header: ")
{
  solveOn("SequentialSource", forwardProps);
}

// Only the second coordinate, -1, lies outside the lattice, and the message has to name its index,
// 1.
FATAL_TEST(StaggeredRecords, SiteOffTheLattice, "STAG_TO_WILS: error extracting source_header: t_srce[1] should be")
{
  measureOn("Propagator",
            "<PropSource><version>6</version><Source><version>2</version><SourceType>POINT_SOURCE"
            "</SourceType><j_decay>3</j_decay><t_srce>0 -1 0 0</t_srce></Source></PropSource>",
            "STAG_TO_WILS", "<NamedObject><stag_id>q</stag_id><wils_id>w</wils_id></NamedObject>");
}

// getCreateState yields the plain state without fat and triple links, whereas S.createState builds
// the kind that linOp casts to.
FATAL_TEST(Asqtad, StateOfAnotherKind, "Dynamic cast failed in Handle::cast()")
{
  setLattice();
  const AsqtadFermAct S = asqtad(0.1);
  S.linOp(State(S.getCreateState()(unitGauge())));
}

// The inner solve returns the number n of iterations it needed. The outer one has the same source
// and guess but MaxCG = n, so it converges just as it reaches the limit, and that counts as
// failure.
FATAL_TEST(Asqtad, ConvergesInTheLastIteration, "no convergence in the inverter")
{
  setLattice(4, 4, 4, 4);
  const Quark chi = noise<Quark>();
  const auto solve = [&](int MaxCG) {
    Quark psi = zero;
    return (*solverOf(asqtad(0.5), unitGauge(), MaxCG))(psi, chi).n_count;
  };
  solve(solve(1000));
}
} // namespace
