// Sources, propagators and smeared sinks as an input file asks for them.
#include "dense_wilson.h"
#include "test_frame.h"
#include "test_gauge.h"

#include "io/inline_io.h"
#include "io/qprop_io.h"
#include "meas/inline/hadron/inline_hadron_aggregate.h"
#include "named_objmap.h"

namespace {
// Goes into the input through std::to_string, which keeps six decimals. A mass with more of them
// would differ between the input and the dense matrix.
constexpr double mass = 0.4;
// The same site as t_srce in makeSource, where it is written out as text; change both together.
constexpr Coords origin{1, 0, 1, 2};

std::string object(const std::string& ids)
{
  // Also closes the elem that the caller has opened, so an entry must end with this call.
  return "<NamedObject><gauge_id>u</gauge_id>" + ids + "</NamedObject></elem>";
}
// The default ids link the entries into a chain: makeSource stores "source", propagator reads it
// and stores "prop", and sinkSmear reads that and stores "sink".
std::string makeSource(const std::string& type = "POINT_SOURCE", const std::string& id = "source")
{
  return "<elem><Name>MAKE_SOURCE</Name><Param><version>6</version><Source><version>2</version><SourceType>" + type +
         "</SourceType><j_decay>3</j_decay><t_srce>1 0 1 2</t_srce></Source></Param>" +
         object("<source_id>" + id + "</source_id>");
}
std::string propagator(const std::string& action = "WILSON", const std::string& id = "prop",
                       const std::string& source_id = "source")
{
  // The boundary is antiperiodic in time, as the -1 passed to the dense propagator says too. The
  // residual of 1e-10 lies below the 1e-9 that the comparison with it allows.
  return "<elem><Name>PROPAGATOR</Name><Param><version>10</version><quarkSpinType>FULL</quarkSpinType>"
         "<obsvP>false</obsvP><FermionAction><FermAct>" +
         action + "</FermAct><Mass>" + std::to_string(mass) +
         "</Mass><FermionBC><FermBC>SIMPLE_FERMBC</FermBC><boundary>1 1 1 -1</boundary></FermionBC></FermionAction>"
         "<InvertParam><invType>CG_INVERTER</invType><RsdCG>1e-10</RsdCG><MaxCG>1000</MaxCG></InvertParam></Param>" +
         object("<source_id>" + source_id + "</source_id><prop_id>" + id + "</prop_id>");
}
std::string sinkSmear(const std::string& type = "POINT_SINK", const std::string& id = "sink")
{
  // A displacement by one link along direction 1, which the test repeats by hand as u[1] times a
  // shift.
  return "<elem><Name>SINK_SMEAR</Name><Param><version>5</version><Sink><version>1</version><SinkType>" + type +
         "</SinkType><disp_length>1</disp_length><disp_dir>1</disp_dir><j_decay>3</j_decay></Sink></Param>" +
         object("<prop_id>prop</prop_id><smeared_prop_id>" + id + "</smeared_prop_id>");
}

// The entries run in the order of the text and write into one document, so a later entry can use
// the objects of an earlier one.
XMLReader runMeasurements(const std::string& elements)
{
  // The names must be registered before the list is read, because reading is what creates the
  // measurements.
  InlineHadronAggregateEnv::registerAll();
  XMLReader xml = parse("<List>" + elements + "</List>");
  multi1d<Handle<AbsInlineMeasurement>> list;
  // The whole list is read before its first entry runs, so parameters that cannot be read stop the
  // run before anything is stored.
  read(xml, "/List", list);
  XMLBufferWriter out;
  push(out, "out");
  for (const auto& measurement : list) (*measurement)(0, out);
  pop(out);
  return XMLReader(out);
}

GaugeField storeGaugeField(int x, int y, int z, int t)
{
  setLattice(x, y, z, t);
  RNG::setrn(11);
  const GaugeField u = randomGauge();
  XMLBufferWriter record;
  // An empty element serves as the record of the field. The tests look for it again in the records
  // of what was made from u.
  push(record, "random");
  pop(record);
  storeObject("u", u, "gauge", record);
  return u;
}
// The tests share one store, and creating an object under a taken id is an error. Asking first
// lets a test clean up that made only some of the four, such as the one of the fermion state.
void eraseObjects()
{
  for (const std::string id : {"u", "source", "prop", "sink"})
    if (TheNamedObjMap::Instance().exists(id)) TheNamedObjMap::Instance().erase(id);
}

void expectGroup(XMLReader& out, const std::string& path, const std::vector<std::string>& names)
{
  // The count rules out extra elements, and the loop asks for each name at its own position, so
  // together they fix both content and order.
  EXPECT_EQ(out.count(path + "/*"), static_cast<int>(names.size())) << path;
  for (std::size_t i = 0; i < names.size(); ++i)
    EXPECT_EQ(out.count(path + "/*[" + std::to_string(i + 1) + "][self::" + names[i] + "]"), 1) << path << names[i];
}

TEST(Propagator, IsTheInverseOfTheWilsonMatrix)
{
  // These 32 sites with 12 components of spin and colour make a Wilson matrix of 384 rows, small
  // enough to be inverted densely.
  const GaugeField u = storeGaugeField(2, 2, 2, 4);
  XMLReader out = runMeasurements(makeSource() + propagator() + sinkSmear());

  const auto expected = dense::wilsonPropagator(u, mass, -1, origin);
  const auto& S = TheNamedObjMap::Instance().getData<LatticePropagator>("prop");
  double largest = 0;
  Layout::forEachSite([&](int i, const Coords& x) {
    for (int r = 0; r < 12; ++r)
      for (int c = 0; c < 12; ++c) {
        // Rows and columns of the dense matrix run through colour fastest: r = 7 is spin 2 and
        // colour 1.
        const auto& z = S.elem(i).elem(r / 3, c / 3).elem(r % 3, c % 3);
        const dense::Number difference = expected[dense::siteNumber(x)][r][c] - dense::Number(z.real(), z.imag());
        largest = std::max(largest, std::abs(difference));
      }
  });
  EXPECT_LT(largest, 1e-9);

  multi1d<double> norms(4);
  norms = 0;
  // A time slice has 2 * 2 * 2 = 8 sites and time runs slowest in the site number, so i / 8 is the
  // slice: site 17 lies in slice 2.
  for (std::size_t i = 0; i < expected.size(); ++i)
    for (const auto& row : expected[i])
      for (const dense::Number z : row) norms[i / 8] += std::norm(z);
  // The sink writes the correlator of the propagator it was given, before smearing, hence the same
  // norms for both.
  for (const std::string path :
       {"propagator/Prop_correlator/prop_corr", "sink_smear/Forward_prop_correlator/forward_prop_corr"}) {
    multi1d<double> found;
    read(out, "/out/" + path, found);
    ASSERT_EQ(found.size(), 4);
    for (int t = 0; t < 4; ++t) EXPECT_NEAR(found[t], norms[t], 1e-8) << path;
  }

  const auto& sink = TheNamedObjMap::Instance().getData<LatticePropagator>("sink");
  EXPECT_LT(maxDifference(sink, LatticePropagator(u[1] * shift(S, FORWARD, 1))), 1e-13);
  // Needed because the next test stores its own "u".
  eraseObjects();
}

TEST(Measurements, WriteTheirGroupsAndRecords)
{
  storeGaugeField(4, 4, 4, 8);
  XMLReader out = runMeasurements(makeSource() + propagator() + sinkSmear());
  expectGroup(out, "/out/make_source",
              {"update_no", "ProgramInfo", "RNG", "Input", "Config_info", "Observables", "Source_correlator"});
  expectGroup(out, "/out/propagator",
              {"update_no", "ProgramInfo", "Input", "Config_info", "Output_version", "Observables", "Source_file_info",
               "Source_record_info", "Source_correlator", "QuarkProp4", "Relaxation_Iterations", "Prop_correlator"});
  expectGroup(out, "/out/propagator/Input", {"Param", "StateInfo", "NamedObject"});
  expectGroup(out, "/out/sink_smear",
              {"update_no", "Input", "Config_info", "Observables", "Prop_file_info", "Prop_record_info",
               "Forward_prop_correlator", "SinkSmearedProp_correlator"});

  multi1d<double> source_corr;
  read(out, "/out/make_source/Source_correlator/source_corr", source_corr);
  ASSERT_EQ(source_corr.size(), 8);
  // A point source has one unit entry in each of its 12 columns, all of them on slice 2, so the
  // sum there is exactly 12 and the others vanish.
  for (int t = 0; t < 8; ++t) EXPECT_EQ(source_corr[t], t == origin[3] ? 12 : 0);

  // The record of the last step holds all of them.
  XMLReader record;
  TheNamedObjMap::Instance().get("sink").getRecordXML(record);
  ForwardProp_t made;
  // One read fills the headers of sink, propagator and source, which shows that each step has
  // passed on the record of the one before.
  read(record, "/SinkSmear", made);
  EXPECT_EQ(made.prop_sink.sink.id, "POINT_SINK");
  EXPECT_EQ(made.forward_prop.fermact.id, "WILSON");
  // The time component of t_srce, which is the coordinate along j_decay 3.
  EXPECT_EQ(made.prop_source.t_source, 2);
  EXPECT_EQ(record.count("/SinkSmear/Config_info/random"), 1);
  XMLReader file;
  TheNamedObjMap::Instance().get("sink").getFileXML(file);
  EXPECT_EQ(valueAt<int>(std::move(file), "/sink_smear/id"), 0);
  eraseObjects();
}

std::string applyState(const std::string& state, const std::string& version = "1")
{
  // The output goes under "sink", one of the ids that eraseObjects knows.
  return "<elem><Name>APPLY_FERM_STATE</Name><Param><version>" + version + "</version><FermState><Name>" + state +
         "</Name><FermionBC><FermBC>SIMPLE_FERMBC</FermBC><boundary>1 1 1 -1</boundary></FermionBC></FermState>"
         "</Param>" +
         object("<output_id>sink</output_id>");
}

TEST(FermState, BecomesAGaugeField)
{
  const GaugeField u = storeGaugeField(4, 4, 4, 8);
  XMLReader out = runMeasurements(applyState("SIMPLE_FERM_STATE"));
  expectGroup(out, "/out/apply_ferm_state",
              {"update_no", "Input", "Output_version", "Config_info", "Observables", "Link_observables"});
  // Direction 0 has the factor 1 and keeps its bits. In direction 3 the sum with u is 2u where the
  // sign is kept, with norm 4 * 3 per link, and zero where it has changed: 4 * 3 * 448 = 5376.
  const auto& links = TheNamedObjMap::Instance().getData<GaugeField>("sink");
  EXPECT_TRUE(sameBits(links[0], u[0]));
  // Only the links across the boundary in time have changed their sign: 64 of 512.
  EXPECT_NEAR(toDouble(norm2(LatticeColorMatrix(links[3] + u[3]))), 4 * 3 * 448, 1e-9);
  XMLReader record;
  TheNamedObjMap::Instance().get("sink").getRecordXML(record);
  EXPECT_EQ(record.count("/random"), 1);
  eraseObjects();
}

void fails(const std::string& elements)
{
  // Only the gauge field is provided here, so the elements have to make their own source and
  // propagator.
  storeGaugeField(4, 4, 4, 4);
  runMeasurements(elements);
}
FATAL_TEST(MakeSource, WithoutGaugeField,
           "MAKE_SOURCE: error extracting gauge field: NamedObjectMap::get : unknown id = u")
{
  // Sets the lattice but stores no field, unlike fails, so the lookup of "u" is what goes wrong.
  setLattice(4, 4, 4, 4);
  runMeasurements(makeSource());
}
FATAL_TEST(MakeSource, UnknownType,
           "MAKE_SOURCE: Caught Exception creating source: Factory error: unknown identifier: id = POINTED")
{
  fails(makeSource("POINTED"));
}
FATAL_TEST(MakeSource, TakenId, "MAKE_SOURCE: error message: NamedObjectMap::create : duplicate id = u")
{
  // Ids are shared by objects of all types: a source cannot take the id of the gauge field.
  fails(makeSource("POINT_SOURCE", "u"));
}
FATAL_TEST(MakeSource, WithoutParam, "InlineMakeSourceParams: Caught Exception reading XML: ")
{
  fails("<elem><Name>MAKE_SOURCE</Name></elem>");
}
FATAL_TEST(Propagator, WithoutSource, "PROPAGATOR: error extracting source_header: NamedObjectMap::get : unknown id")
{
  fails(propagator());
}
FATAL_TEST(Propagator, SourceWithoutRecord, "PROPAGATOR: error extracting source_header: No appropriate header found")
{
  // The third entry takes the finished propagator as its source. The object exists and has the
  // right type, but its record has no source header.
  fails(makeSource() + propagator() + propagator("WILSON", "again", "prop"));
}
FATAL_TEST(Propagator, TakenId, "PROPAGATOR: error creating prop: NamedObjectMap::create : duplicate id = source")
{
  // The propagator asks for the id of the source it reads.
  fails(makeSource() + propagator("WILSON", "source"));
}
FATAL_TEST(Propagator, UnknownAction,
           "PROPAGATOR: caught exception around quarkprop: Factory error: unknown identifier: id = WILLSON")
{
  fails(makeSource() + propagator("WILLSON"));
}
FATAL_TEST(SinkSmear, UnknownType,
           "SINK_SMEAR: Caught Exception creating sink: Factory error: unknown identifier: id = SINK")
{
  fails(makeSource() + propagator() + sinkSmear("SINK"));
}
FATAL_TEST(SinkSmear, TakenId, "SINK_SMEAR: error message: NamedObjectMap::create : duplicate id = prop")
{
  // Here the smeared propagator would replace its own input.
  fails(makeSource() + propagator() + sinkSmear("POINT_SINK", "prop"));
}
FATAL_TEST(FermState, Version2, "InlineFermStateParams::Param_t: 2 unsupported.")
{
  fails(applyState("SIMPLE_FERM_STATE", "2"));
}
FATAL_TEST(FermState, UnknownState, "APPLY_FERM_STATE: map call failed: Factory error: unknown identifier: id = STATE")
{
  fails(applyState("STATE"));
}
} // namespace
