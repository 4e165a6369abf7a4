// Point sources and sinks, and the displacement of quarks along the links.
#include "test_frame.h"
#include "test_gauge.h"

#include "handle.h"
#include "io/xml_group_reader.h"
#include "meas/ends/quark_source_sink.h"
#include "meas/sinks/sink_smearing_aggregate.h"
#include "meas/smear/displacement.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "meas/smear/quark_displacement_aggregate.h"
#include "meas/smear/quark_fields.h"
#include "meas/smear/quark_smearing_aggregate.h"
#include "meas/sources/quark_source_construction.h"
#include "meas/sources/source_const_aggregate.h"
#include "meas/sources/srcfil.h"

namespace {
// The tests create displacements, smearings, point sources and sinks by name from XML text and
// compare them with shifts and link products written out here. group wraps the elements in a root
// tag and sets the path to it, hops supplies a nested displacement, and createFromGroup turns the
// result into an object. The kinds must be registered before that, and the lattice set before
// fields are made. onSite fetches the value at one site so that all processes can compare it. The
// last tests place single entries with srcfil and check its refusals.
GroupXML_t group(const std::string& tag, const std::string& kind, const std::string& elements)
{
  return {"<" + tag + ">" + elements + "</" + tag + ">", kind, "/" + tag};
}
std::string hops(int length, int dir)
{
  return "<Displacement><DisplacementType>SIMPLE_DISPLACEMENT</DisplacementType><disp_length>" +
         std::to_string(length) + "</disp_length><disp_dir>" + std::to_string(dir) + "</disp_dir></Displacement>";
}

template <class T> void displaceQuark(T& quark, const GaugeField& u, GroupXML_t displacement, PlusMinus isign)
{
  // The callers' groups do not come with this path, which must name the root tag of the text. The
  // parameter is a copy, so the caller's group stays as it was.
  displacement.path = "/Displacement";
  const Handle<QuarkDisplacement<T>> displace(createFromGroup<QuarkDisplacementFactory<T>>(displacement));
  (*displace)(quark, u, isign);
}

TEST(Displacement, FollowsTheLinksAndBack)
{
  setLattice(4, 4, 4, 8);
  QuarkDisplacementEnv::registerAll();
  const GaugeField u = randomGauge();
  const bool all_types = registerForQuarks([&]<class T>() {
    T chi;
    gaussian(chi);
    for (int dir = 0; dir < Nd; ++dir) {
      T moved = chi;
      displacement(u, moved, 2, dir);
      // One hop gives U(x) chi(x + dir). Applying it to its own result gives U(x) U(x + dir) chi(x
      // + 2 dir), the product of links that length 2 must produce.
      const T one = u[dir] * shift(chi, FORWARD, dir);
      const T two = u[dir] * shift(one, FORWARD, dir);
      EXPECT_LT(maxDifference(moved, two), 1e-13);

      // The kind of that name goes back to where the quark was.
      const std::string text = hops(2, dir);
      // The links are unitary, so going back multiplies each by its adjoint and restores chi up to
      // rounding.
      displaceQuark(moved, u, {text, "SIMPLE_DISPLACEMENT", ""}, MINUS);
      EXPECT_LT(maxDifference(moved, chi), 1e-13);
    }
    T same = chi;
    // No displacement and a length of 0 must both leave the field untouched to the last bit,
    // without even a multiplication by links.
    displaceQuark(same, u, QuarkDisplacementEnv::nullXMLGroup(), MINUS);
    displacement(u, same, 0, 1);
    EXPECT_TRUE(sameBits(same, chi));
    return true;
  });
  EXPECT_TRUE(all_types);
  LatticeFermion chi = zero;
  // Directions run from 0 to 3, so 4 is the first invalid one.
  EXPECT_THROW(displacement(u, chi, 1, 4), std::string);
}

TEST(Smearing, OfKindNoneChangesNothing)
{
  setLattice(4, 4, 4, 4);
  LinkSmearingEnv::registerAll();
  QuarkSmearingEnv::registerAll();
  const GaugeField u = randomGauge();
  GaugeField same = u;
  smearLinks(same, LinkSmearingEnv::nullXMLGroup());
  for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(same[mu], u[mu]));

  LatticeFermion psi;
  gaussian(psi);
  LatticeFermion chi = psi;
  GroupXML_t smearing = QuarkSmearingEnv::nullXMLGroup();
  smearing.path = "/SmearingParam";
  const Handle<QuarkSmearing<LatticeFermion>> smear(createFromGroup<QuarkSmearingFactory<LatticeFermion>>(smearing));
  (*smear)(chi, u);
  EXPECT_TRUE(sameBits(chi, psi));
}

template <class T> T makeSource(const GaugeField& u, const std::string& elements)
{
  QuarkSourceConstructionEnv::registerAll();
  const Handle<QuarkSourceConstruction<T>> construct(
      createFromGroup<QuarkSourceConstructionFactory<T>>(group("Source", "POINT_SOURCE", elements)));
  return (*construct)(u);
}
const std::string site = "<j_decay>3</j_decay><t_srce>1 2 3 5</t_srce>";

// The value at one site, on every process.
template <class T> auto onSite(const T& field, const Coords& x)
{
  T only = zero;
  // Only the process that holds the site gets an index of 0 or more and fills it in; the others
  // keep zeros. The global sum then hands the same value to all of them.
  if (const int i = Layout::localIndex(x); i >= 0) only.elem(i) = field.elem(i);
  return sum(only);
}

TEST(PointSource, IsOneOnItsSite)
{
  setLattice(4, 4, 4, 8);
  const GaugeField u = randomGauge();
  const auto source = makeSource<LatticePropagator>(u, "<version>2</version>" + site);
  const Propagator one = 1.0;
  // A unit matrix in 4 spins and 3 colors has 12 ones, so this norm together with the exact value
  // at the site leaves nothing elsewhere. The staggered source has color only, hence 3.
  EXPECT_EQ(toDouble(norm2(source)), 12);
  EXPECT_EQ(toDouble(localNorm2(onSite(source, {1, 2, 3, 5}) - one)), 0);
  const auto staggered = makeSource<LatticeStaggeredPropagator>(u, "<version>2</version>" + site);
  EXPECT_EQ(toDouble(norm2(staggered)), 3);
}

TEST(PointSource, MovesAgainstItsDisplacement)
{
  setLattice(4, 4, 4, 8);
  const GaugeField u = randomGauge();
  const Propagator one = 1.0;
  // Version 1 gives the length and direction directly, version 2 in a nested group; both describe
  // one hop along z and must yield the same source.
  const std::string oldWay = "<version>1</version><disp_length>1</disp_length><disp_dir>2</disp_dir>";
  for (const std::string& displaced : {oldWay, "<version>2</version>" + hops(1, 2)}) {
    const auto source = makeSource<LatticePropagator>(u, displaced + site);
    const auto links = onSite(u[2], {1, 2, 3, 5}); // backward over the link at the site, which is z = 3 of 4
    // Unitary links keep the norm at 12, so the value found at the new site is the whole source.
    EXPECT_NEAR(toDouble(norm2(source)), 12, 1e-13);
    // The source leaves z = 3 for z = 4, which wraps to 0, and picks up the adjoint of the link it
    // crossed.
    EXPECT_LT(toDouble(localNorm2(onSite(source, {1, 2, 0, 5}) - adj(links) * one)), 1e-26);
  }
}

TEST(PointSink, DisplacesWhatItIsGiven)
{
  setLattice(4, 4, 4, 8);
  QuarkSinkSmearingEnv::registerAll();
  const GaugeField u = randomGauge();
  registerFor<LatticePropagator, LatticeStaggeredPropagator, LatticeFermion>([&]<class T>() {
    const Handle<QuarkSourceSink<T>> smear(createFromGroup<QuarkSourceSinkFactory<T>>(
        group("Sink", "POINT_SINK", "<version>2</version>" + hops(1, 3)), u));
    T psi;
    gaussian(psi);
    T sink = psi;
    (*smear)(sink);
    // A sink is displaced forward, taking psi from x + t over the link at x, the opposite way to a
    // source.
    EXPECT_LT(maxDifference(sink, T(u[3] * shift(psi, FORWARD, 3))), 1e-14);
    return true;
  });
}

TEST(SourceOnASite, LeavesTheOthers)
{
  setLattice(4, 4, 4, 8);
  LatticeFermion psi = zero;
  srcfil(psi, toArray({0, 0, 0, 1}), 2, 3);
  // The second call must add its entry without clearing the first, which the norm of 2 confirms.
  // The color comes before the spin in the arguments, but the spin is the outer index when the
  // entry is read back.
  srcfil(psi, toArray({3, 3, 3, 7}), 0, 1);
  EXPECT_EQ(toDouble(norm2(psi)), 2);
  const auto at = onSite(psi, {0, 0, 0, 1}).elem().elem(3).elem(2);
  EXPECT_EQ(at.real(), 1);
  EXPECT_EQ(at.imag(), 0);
}

// Takes the coordinates as a list of any length, so that a site with too few can be passed on to
// srcfil.
void fill(std::initializer_list<int> coordinates, int color)
{
  setLattice(4, 4, 4, 8);
  LatticeColorVector a = zero;
  multi1d<int> x(static_cast<int>(coordinates.size()));
  std::copy(coordinates.begin(), coordinates.end(), x.begin());
  srcfil(a, x, color);
}
FATAL_TEST(SourceOnASite, Outside, "the site of a source needs 4 coordinates inside the lattice, not 0 0 0 8")
{
  // The time extent is 8, so 7 is the last valid coordinate and 8 lies just outside.
  fill({0, 0, 0, 8}, 0);
}
FATAL_TEST(SourceOnASite, ThreeCoordinates, "the site of a source needs 4 coordinates inside the lattice, not 0 0 0")
{
  fill({0, 0, 0}, 0);
}
// Colors count from 0 to 2.
FATAL_TEST(SourceOnASite, Color3, "invalid color index") { fill({0, 0, 0, 0}, 3); }
FATAL_TEST(PointSource, Version3, "Params: parameter version 3 unsupported.")
{
  setLattice(4, 4, 4, 8);
  makeSource<LatticePropagator>(randomGauge(), "<version>3</version>" + site);
}
FATAL_TEST(PointSink, UnknownDisplacement,
           "POINT_SINK: Caught Exception in displacement: Factory error: unknown identifier: id = JUMP")
{
  setLattice(4, 4, 4, 8);
  QuarkSinkSmearingEnv::registerAll();
  // POINT_SINK itself is a known kind and only the displacement inside it is not, so the message
  // begins with the sink and goes on with the factory's own text.
  const Handle<QuarkSourceSink<LatticeFermion>> smear(createFromGroup<QuarkSourceSinkFactory<LatticeFermion>>(
      group("Sink", "POINT_SINK",
            "<version>2</version><Displacement><DisplacementType>JUMP</DisplacementType></Displacement>"),
      randomGauge()));
  LatticeFermion psi = zero;
  (*smear)(psi);
}
} // namespace
