// The measurement HADRON_SPECTRUM on propagators that an input file makes or that are put into the store.
#include "test_hadron_spectrum.h"

#include "io/inline_io.h"
#include "meas/hadron/barhqlq_w.h"
#include "meas/inline/hadron/inline_hadron_aggregate.h"
#include "named_objmap.h"

#include <numeric>

namespace {
// --- What an input file says ---

std::string makeSource(const std::string& site)
{
  // The gauge field "u" must already be in the store. The result goes there as "source", which the
  // solver of solveAndSmear() takes up.
  return "<elem><Name>MAKE_SOURCE</Name><Param><version>6</version><Source><version>2</version>"
         "<SourceType>POINT_SOURCE</SourceType><j_decay>3</j_decay><t_srce>" +
         site +
         "</t_srce></Source></Param><NamedObject><gauge_id>u</gauge_id><source_id>source</source_id></NamedObject></"
         "elem>";
}
// Two measurements in a chain: the solver turns "source" into "prop", and the sink smearing turns
// "prop" into "a", the name that Spectrum uses by default. The boundary is antiperiodic in time,
// and the tight residual of 1e-12 supports the comparisons at 1e-11 and 1e-10.
std::string solveAndSmear()
{
  return "<elem><Name>PROPAGATOR</Name><Param><version>10</version><quarkSpinType>FULL</quarkSpinType>"
         "<obsvP>false</obsvP><FermionAction><FermAct>WILSON</FermAct><Mass>0.4</Mass><FermionBC>"
         "<FermBC>SIMPLE_FERMBC</FermBC><boundary>1 1 1 -1</boundary></FermionBC></FermionAction><InvertParam>"
         "<invType>CG_INVERTER</invType><RsdCG>1e-12</RsdCG><MaxCG>1000</MaxCG></InvertParam></Param><NamedObject>"
         "<gauge_id>u</gauge_id><source_id>source</source_id><prop_id>prop</prop_id></NamedObject></elem>"
         "<elem><Name>SINK_SMEAR</Name><Param><version>5</version><Sink><version>1</version>"
         "<SinkType>POINT_SINK</SinkType><j_decay>3</j_decay></Sink></Param><NamedObject><gauge_id>u</gauge_id>"
         "<prop_id>prop</prop_id><smeared_prop_id>a</smeared_prop_id></NamedObject></elem>";
}

// Input of one HADRON_SPECTRUM measurement; a test names only the fields that differ from the
// defaults. Version and switches are strings so that a test can also write invalid text such as
// "maybe".
struct Spectrum
{
  std::string first_id = "a", second_id = "a";
  std::string version = "1", MesonP = "true", CurrentP = "true", BaryonP = "true", time_rev = "false";
  int mom2_max = 0;
  // The text in more is inserted after NamedObject, as is, for optional elements such as xml_file.
  std::string avg_equiv_mom = "false", more = "";

  std::string text() const
  {
    // An empty first_id leaves the list of pairs empty instead of writing a pair without names.
    const std::string pair =
        first_id.empty() ? ""
                         : "<elem><first_id>" + first_id + "</first_id><second_id>" + second_id + "</second_id></elem>";
    return "<elem><Name>HADRON_SPECTRUM</Name><Param><version>" + version + "</version><MesonP>" + MesonP +
           "</MesonP><CurrentP>" + CurrentP + "</CurrentP><BaryonP>" + BaryonP + "</BaryonP><time_rev>" + time_rev +
           "</time_rev><mom2_max>" + std::to_string(mom2_max) + "</mom2_max><avg_equiv_mom>" + avg_equiv_mom +
           "</avg_equiv_mom></Param><NamedObject><gauge_id>u</gauge_id><sink_pairs>" + pair +
           "</sink_pairs></NamedObject>" + more + "</elem>";
  }
};

const std::string measurements = "/out/hadspec/Wilson_hadron_measurements";
// The path carries no index, so it matches the elements of all pairs; counts below rely on there
// being a single pair.
const std::string pairOf = measurements + "/elem/";

XMLReader runMeasurements(const std::string& elements)
{
  // Registration comes before reading, because the names in the list are turned into measurement
  // objects there.
  InlineHadronAggregateEnv::registerAll();
  XMLReader xml = parse("<List>" + elements + "</List>");
  multi1d<Handle<AbsInlineMeasurement>> list;
  read(xml, "/List", list);
  return written([&](XMLWriter& out) {
    // The measurements run in list order, so a later one can use what an earlier one stored.
    for (const auto& measurement : list) (*measurement)(0, out);
  });
}

// --- What stands in the store ---

void eraseObjects()
{
  // Names that are absent are skipped, so this works from any state of the store.
  for (const std::string id : {"u", "source", "prop", "a", "b"})
    if (TheNamedObjMap::Instance().exists(id)) TheNamedObjMap::Instance().erase(id);
}
void storeGaugeField(const GaugeField& u)
{
  // Clearing first lets a test store its objects under the same names again. The gauge record is a
  // single empty element.
  eraseObjects();
  XMLBufferWriter record;
  push(record, "gauge");
  pop(record);
  storeObject("u", u, "gauge", record);
}

// A propagator with the record of a smeared sink.
struct Stored
{
  // The fields go into the record unchanged. mass is a whole element, so a test can give Kappa or
  // nothing at all, and displacement can carry any extra element of the source. j_decay changes
  // the source only; the sink keeps direction 3.
  std::string id = "a", source = "POINT_SOURCE", sink = "POINT_SINK", t_srce = "0 0 0 3", mass = "<Mass>0.1</Mass>";
  std::string boundary = "1 1 1 -1", j_decay = "3", displacement = "";

  // Calling the object stores it, as in Stored{}(). The field itself is random and does not follow
  // from the record, which only describes it to the measurement.
  void operator()() const
  {
    const std::string text =
        "<SinkSmear><version>1</version><PropSink><version>5</version><Sink><version>1</version><SinkType>" + sink +
        "</SinkType><j_decay>3</j_decay></Sink></PropSink><ForwardProp><version>9</version>"
        "<quarkSpinType>FULL</quarkSpinType><obsvP>false</obsvP><FermionAction><FermAct>WILSON</FermAct>" +
        mass + "<boundary>" + boundary +
        "</boundary></FermionAction><InvertParam><invType>CG_INVERTER</invType></InvertParam></ForwardProp><PropSource>"
        "<version>6</version><Source><version>1</version><SourceType>" +
        source + "</SourceType><j_decay>" + j_decay + "</j_decay><t_srce>" + t_srce + "</t_srce>" + displacement +
        "</Source></PropSource><Config_info><gauge/></Config_info></SinkSmear>";
    XMLReader xml = parse(text);
    XMLBufferWriter record;
    record << xml;
    storeObject(id, randomQuark(), "sink_smear", record);
  }
};

// --- Tests ---

TEST(HadronSpectrum, OfTheFreeFieldIsMirrorSymmetricAndMovesWithItsSource)
{
  setLattice(4, 4, 4, 8);
  GaugeField u(Nd);
  for (LatticeColorMatrix& link : u) link = 1.0;
  storeGaugeField(u);

  std::vector<Numbers> atOrigin;
  // The free field looks the same from every site, so moving the source in all four directions
  // must not change the correlators.
  for (const std::string site : {"0 0 0 0", "1 2 3 5"}) {
    XMLReader out = runMeasurements(makeSource(site) + solveAndSmear() + Spectrum{.time_rev = "true"}.text());
    std::vector<Numbers> all;
    for (int n : {0, 1, 7, 8, 15}) {
      const Numbers meson = correlator(out, pairOf + "Point_Point_Wilson_Mesons", n, 0, "mesprop");
      // The mesons are mirrored about the middle of the 8 slices: t = 1 is compared with 7, 2 with
      // 6, and t = 0 has no partner.
      for (int t = 1; t < 8; ++t) EXPECT_LT(std::abs(meson[t] - meson[8 - t]), 1e-11) << "meson " << n << " at " << t;
      all.push_back(meson);
    }
    // From slice 5 a separation of 3 already crosses the antiperiodic edge. Three quark lines then
    // give (-1)^3 = -1, so agreement with the source at the origin needs this sign to be
    // compensated.
    for (int n = 0; n < 16; ++n) all.push_back(correlator(out, pairOf + "Point_Point_Wilson_Baryons", n, 0, "barprop"));
    // The first source position provides the 5 + 16 reference correlators, the second is compared
    // with them.
    if (atOrigin.empty())
      atOrigin = all;
    else
      for (std::size_t n = 0; n < all.size(); ++n) expectNear(all[n], atOrigin[n], 1e-10);
    // The next round creates these three names again; the gauge field stays for both.
    for (const std::string id : {"source", "prop", "a"}) TheNamedObjMap::Instance().erase(id);
  }
  eraseObjects();
}

TEST(HadronSpectrum, WritesWhatIsSwitchedOn)
{
  setLattice(4, 4, 4, 8);
  storeGaugeField(randomGauge());
  Stored{}();
  // The boundary differs from that of "a" in a spatial direction only. The pair is still accepted,
  // as the sign in the decay direction agrees.
  Stored{.id = "b",
         .mass = "<Kappa>0.125</Kappa>",
         .boundary = "1 -1 1 -1",
         .displacement = "<Displacement><DisplacementType>SIMPLE_DISPLACEMENT</DisplacementType></Displacement>"}();

  XMLReader out = runMeasurements(Spectrum{.second_id = "b"}.text());
  const std::vector<std::string> groups{"Mass_1",
                                        "Mass_2",
                                        "t0",
                                        "Forward_prop_headers",
                                        "Forward_prop_correlator",
                                        "SourceSinkType",
                                        "Point_Point_Wilson_Mesons",
                                        "Point_Point_Meson_Currents",
                                        "Point_Point_Wilson_Baryons"};
  // The count together with the position of each name fixes the whole content and its order.
  ASSERT_EQ(out.count(pairOf + "*"), 9);
  for (int i = 0; i < 9; ++i)
    EXPECT_EQ(out.count(pairOf + "*[" + std::to_string(i + 1) + "][self::" + groups[i] + "]"), 1);
  EXPECT_EQ(out.count(pairOf + "Forward_prop_headers/Second_forward_prop/PropSource/Source"), 1);
  EXPECT_EQ(out.count("/out/hadspec/Output_version[out_version=14]"), 1);
  const auto text = [&out](const std::string& path) {
    std::string value;
    read(out, pairOf + path, value);
    return value;
  };
  EXPECT_EQ(text("Mass_1"), "0.1");
  // The mass follows from kappa as 1 / (2 * 0.125) - 4 = 0.
  EXPECT_EQ(text("Mass_2"), "0");
  // The source slice is the coordinate of "0 0 0 3" in direction 3.
  EXPECT_EQ(text("t0"), "3");
  // Quark "a" has no displacement in its record, which is reported as NONE, not as an error.
  EXPECT_EQ(text("SourceSinkType/source_disp_type_1"), "NONE");
  EXPECT_EQ(text("SourceSinkType/source_disp_type_2"), "SIMPLE_DISPLACEMENT");
  multi1d<double> norms;
  read(out, pairOf + "Forward_prop_correlator/forward_prop_corr_2", norms);
  const auto& b = TheNamedObjMap::Instance().getData<LatticePropagator>("b");
  EXPECT_EQ(norms.size(), 8);
  // The correlator of a quark with itself is its norm per time slice, so the 8 slices add up to
  // the norm of the whole field.
  EXPECT_NEAR(std::accumulate(norms.begin(), norms.end(), 0.0), toDouble(norm2(b)), 1e-6);

  XMLReader little = runMeasurements(Spectrum{.MesonP = "false", .CurrentP = "false", .BaryonP = "false"}.text());
  // Three of the nine groups belong to the switches; the other six are written regardless.
  EXPECT_EQ(little.count(pairOf + "*"), 6);
  XMLReader none = runMeasurements(Spectrum{.first_id = ""}.text());
  // Without pairs the enclosing element is still written, but stays empty.
  EXPECT_EQ(none.count(measurements), 1);
  EXPECT_EQ(none.count(measurements + "/*"), 0);
  eraseObjects();
}

TEST(HadronSpectrum, HasNoCurrentsForOtherSinks)
{
  setLattice(4, 4, 4, 8);
  storeGaugeField(randomGauge());
  Stored{.source = "WALL_SOURCE", .sink = "SHELL_SINK"}();
  XMLReader out = runMeasurements(Spectrum{}.text());
  // One group fewer than the nine for point sinks: the currents are left out although CurrentP is
  // true.
  EXPECT_EQ(out.count(pairOf + "*"), 8);
  EXPECT_EQ(out.count(pairOf + "Wall_Shell_Wilson_Mesons/elem"), 16);
  EXPECT_EQ(out.count(pairOf + "Wall_Shell_Wilson_Baryons/elem"), 16);
  eraseObjects();
}

TEST(HadronSpectrum, TakesTheBaryonsPairTheOtherWayRound)
{
  setLattice(4, 4, 4, 8);
  storeGaugeField(randomGauge());
  Stored{}();
  Stored{.id = "b"}();
  XMLReader ab = runMeasurements(Spectrum{.second_id = "b"}.text());
  const auto& a = TheNamedObjMap::Instance().getData<LatticePropagator>("a");
  const auto& b = TheNamedObjMap::Instance().getData<LatticePropagator>("b");
  // Zero momentum, the source position and the decay direction repeat the defaults of Stored, as
  // do the slice 3 and the boundary sign -1 passed on the next line.
  const SftMom phases(0, site(0, 0, 0, 3), false, 3);
  // "b" comes first here although the pair lists "a" first. Both fields are random and different,
  // so the wrong order would show up in the numbers.
  XMLReader expected = written([&](XMLWriter& xml) { barhqlq(b, a, phases, 3, -1, false, xml, "baryons"); });
  for (int n : {0, 13})
    expectNear(correlator(ab, pairOf + "Point_Point_Wilson_Baryons", n, 0, "barprop"),
               correlator(expected, "/out/baryons", n, 0, "barprop"), 1e-8);
  eraseObjects();
}

TEST(HadronSpectrum, GoesToAFileOfItsOwn)
{
  setLattice(4, 4, 4, 8);
  storeGaugeField(randomGauge());
  Stored{}();
  // The number of nodes in the name keeps runs of different sizes from writing the same file.
  const std::string file = "hadspec." + std::to_string(Layout::numNodes()) + ".xml";
  XMLReader out = runMeasurements(Spectrum{.more = "<xml_file>" + file + "</xml_file>"}.text());
  EXPECT_EQ(out.count("/out/hadspec/*"), 2);
  // In its own file the measurement is the root, so the path starts at /hadspec without /out.
  XMLReader own(file);
  EXPECT_EQ(own.count("/hadspec/Wilson_hadron_measurements/elem/Point_Point_Wilson_Mesons"), 1);
  eraseObjects();
}

TEST(HadronSpectrum, ThrowsForRecordsThatMissSomething)
{
  setLattice(4, 4, 4, 8);
  storeGaugeField(randomGauge());
  const auto thrownFor = [](const Stored& quark) {
    quark();
    const std::string error = thrownBy([] { runMeasurements(Spectrum{.mom2_max = 1}.text()); });
    // The quark is removed after the exception so that the next call can store another under the
    // same name.
    TheNamedObjMap::Instance().erase("a");
    return error;
  };
  EXPECT_EQ(thrownFor({.mass = ""}), "Neither Mass nor Kappa found");
  // A t_source element is slipped in through displacement. The slice is thus given, yet three
  // coordinates are still refused.
  EXPECT_EQ(thrownFor({.t_srce = "0 0 0", .displacement = "<t_source>3</t_source>"}),
            "the source of a needs 4 coordinates in t_srce, not 3");
  eraseObjects();
}

// --- What ends the run ---

void fails(const Stored& a, const Spectrum& spectrum = {}, const Stored& b = {})
{
  // Both quarks are stored even when the pair uses only "a", and the second is always renamed to
  // "b". Nothing is erased afterwards, because the last call is expected to end the run.
  setLattice(4, 4, 4, 8);
  storeGaugeField(randomGauge());
  a();
  Stored second = b;
  second.id = "b";
  second();
  runMeasurements(spectrum.text());
}
// By default "a" is paired with itself, so a mismatch in "b" matters only with this pair.
const Spectrum ab{.second_id = "b"};
FATAL_TEST(HadronSpectrum, Version, "Input parameter version 2 unsupported.") { fails({}, {.version = "2"}); }
FATAL_TEST(HadronSpectrum, Flag, "InlineHadSpecParams: Caught Exception reading XML: ")
{
  fails({}, {.MesonP = "maybe"});
}
FATAL_TEST(HadronSpectrum, UnknownId, "HADRON_SPECTRUM: error message: NamedObjectMap::get : unknown id = c")
{
  fails({}, {.first_id = "c"});
}
FATAL_TEST(HadronSpectrum, GaugeFieldAsQuark, "HADRON_SPECTRUM: caught dynamic cast error")
{
  // The name exists, but the object behind it is a gauge field and not a propagator, so the lookup
  // succeeds and the cast fails.
  fails({}, {.first_id = "u"});
}
FATAL_TEST(HadronSpectrum, Boundary, "Error!! bc must be the same for all propagators ")
{
  // This changes the sign in the decay direction, the one that has to agree within a pair.
  fails({}, ab, {.boundary = "1 1 1 1"});
}
FATAL_TEST(HadronSpectrum, Slice, "Error!! t_source must be the same for all propagators ")
{
  fails({}, ab, {.t_srce = "0 0 0 4"});
}
FATAL_TEST(HadronSpectrum, Direction, "Error!! j_decay must be the same for all propagators ")
{
  fails({}, ab, {.j_decay = "2"});
}
FATAL_TEST(HadronSpectrum, NoDirection, "j_decay should be a direction from 0 to 3 but is 4")
{
  // A single quark is enough here: the range is checked, not the agreement within a pair.
  fails({.j_decay = "4"});
}
FATAL_TEST(HadronSpectrum, Sources, "Error!! source_type must be the same in a pair ")
{
  // Shell sources are not unknown as such; what is refused is the combination with a point source.
  fails({}, ab, {.source = "SHELL_SOURCE"});
}
FATAL_TEST(HadronSpectrum, Sinks, "Error!! sink_type must be the same in a pair ")
{
  fails({}, ab, {.sink = "SHELL_SINK"});
}
// Both members of the pair are the same quark, so the types agree and the unknown name itself must
// be noticed.
FATAL_TEST(HadronSpectrum, SourceKind, "Unsupported source type = DUST_SOURCE") { fails({.source = "DUST_SOURCE"}); }
FATAL_TEST(HadronSpectrum, SinkKind, "Unsupported sink type = DUST_SINK") { fails({.sink = "DUST_SINK"}); }
FATAL_TEST(HadronSpectrum, Average, "SftMom: averaging not allowed with non-zero offset")
{
  // The source sits at 1 in the first spatial direction, which is the non-zero offset of the
  // message.
  fails({.t_srce = "1 0 0 3"}, {.avg_equiv_mom = "true"});
}
} // namespace
