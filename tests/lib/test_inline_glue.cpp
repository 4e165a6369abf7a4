// The gluonic measurements from their entries in an input file to their output and the store.
#include "test_gauge.h"

#include "actions/gauge/gaugestates/gaugestate_aggregate.h"
#include "io/inline_io.h"
#include "meas/glue/mesplq.h"
#include "meas/glue/polylp.h"
#include "meas/inline/glue/inline_glue_aggregate.h"
#include "named_objmap.h"
#include "support/fatal_cases.h"

namespace {
// Two smearing levels with rho 0.1, and an orthog_dir of 4 that is none of the directions 0 to 3.
// The boundary factors are 1, i, 1 and -1, so that the Polyakov loops compared below have
// something to show in both their real and imaginary parts.
const std::string stoutState = "<GaugeState><Name>STOUT_GAUGE_STATE</Name><rho>0.1</rho><n_smear>2</n_smear>"
                               "<orthog_dir>4</orthog_dir><GaugeBC><Name>SIMPLE_GAUGEBC</Name><boundary>"
                               "<elem><re>1</re><im>0</im></elem><elem><re>0</re><im>1</im></elem>"
                               "<elem><re>1</re><im>0</im></elem><elem><re>-1</re><im>0</im></elem>"
                               "</boundary></GaugeBC></GaugeState>";

// The suite calls this once, and each refusal below calls it again in its own body. The lattice
// has to be set before a field is made on it, and the seed is set before the field is drawn.
void prepare()
{
  setLattice(4, 4, 6, 8);
  InlineGlueAggregateEnv::registerAll();
  RNG::setrn(11);
  XMLBufferWriter record;
  // This number is the mark by which the record is recognised later: it must come back in
  // Config_info and in the record of the stored state.
  write(record, "made_here", 7);
  storeObject("u", randomGauge(), "gauge", record);
}

class GluonicMeasurements : public testing::Test
{
protected:
  // Runs once for the suite, so its tests share one store, and what a test stores under an id
  // stays there.
  static void SetUpTestSuite() { prepare(); }
};

// Gives a reference, so the object has to stay in the store for as long as the caller uses it.
const GaugeField& stored(const std::string& id) { return TheNamedObjMap::Instance().getData<GaugeField>(id); }

// Runs one entry of the list and returns its output, as part of a larger document.
XMLReader run(const std::string& name, int version, const std::string& gaugeState, const std::string& gauge_id,
              const std::string& output_id = "")
{
  // An empty gaugeState leaves that group out of Param altogether, while an empty output_id is
  // still written as an empty element.
  std::istringstream text("<elem><Name>" + name + "</Name><Param><version>" + std::to_string(version) + "</version>" +
                          gaugeState + "</Param><NamedObject><gauge_id>" + gauge_id + "</gauge_id><output_id>" +
                          output_id + "</output_id></NamedObject></elem>");
  XMLReader input(text);
  Handle<AbsInlineMeasurement> measurement;
  read(input, "/elem", measurement);
  // The entry names no frequency, so this checks the default.
  EXPECT_EQ(measurement->getFrequency(), 1u);
  XMLBufferWriter out;
  // The measurement writes inside this element, which is why the paths in the tests start with
  // /elem. The 3 passed to it comes back as update_no.
  push(out, "elem");
  (*measurement)(3, out);
  pop(out);
  return XMLReader(out);
}

// The forwarding reference takes a named reader as well as the temporary that run returns.
template <class Reader> double number(Reader&& xml, const std::string& path)
{
  double value = 0;
  read(xml, path, value);
  return value;
}

TEST_F(GluonicMeasurements, PlaquettesOfTheStoredFieldAndOfAState)
{
  Real w_plaq, s_plaq, t_plaq, link;
  multi2d<Real> plane;
  MesPlq(stored("u"), w_plaq, s_plaq, t_plaq, plane, link);
  XMLReader plain = run("PLAQUETTE", 2, "", "u");
  EXPECT_EQ(plain.count("/elem/Plaquette/*"), 11);
  EXPECT_EQ(number(plain, "/elem/Plaquette/update_no"), 3);
  EXPECT_NEAR(number(plain, "/elem/Plaquette/w_plaq"), toDouble(w_plaq), 1e-14);
  EXPECT_NEAR(number(plain, "/elem/Plaquette/plane_13_plaq"), toDouble(plane[1][3]), 1e-14);
  // Taken by position, which also fixes the link as the last of the eleven elements.
  EXPECT_NEAR(number(plain, "/elem/Plaquette/*[11]"), toDouble(link), 1e-14);

  XMLReader smeared = run("PLAQUETTE", 2, stoutState, "u");
  // Smearing smooths the field, so the plaquette has to rise, here by more than 0.1.
  EXPECT_GT(number(smeared, "/elem/Plaquette/w_plaq"), toDouble(w_plaq) + 0.1);
}

// Measuring after a state, and measuring the field that this state was stored as.
TEST_F(GluonicMeasurements, StatesAreAppliedOrStored)
{
  // This has to come first, since the loops on the next line read the "fat" that it stores.
  XMLReader applied = run("APPLY_GAUGE_STATE", 1, stoutState, "u", "fat");
  XMLReader loops = run("POLYAKOV_LOOP", 2, stoutState, "u"), again = run("POLYAKOV_LOOP", 2, "", "fat");
  const std::string group = "/elem/apply_gauge_state/";
  // Counts from 1 because positions in XPath do.
  for (int mu = 1; mu <= Nd; ++mu)
    for (const char* part : {"/re", "/im"}) {
      const std::string elem = "elem[" + std::to_string(mu) + "]" + part;
      const double loop = number(loops, "/elem/PolyakovLoop/poly_loop/" + elem);
      // Compared without a tolerance: applying the state on the fly and reading it from the store
      // must give the same bits.
      EXPECT_EQ(loop, number(again, "/elem/PolyakovLoop/poly_loop/" + elem));
      EXPECT_EQ(loop, number(applied, group + "Link_observables/pollp/" + elem));
    }
  // Link_observables belong to the links of the state, Observables to the field that went in.
  EXPECT_EQ(number(applied, group + "Link_observables/w_plaq"),
            number(run("PLAQUETTE", 2, "", "fat"), "/elem/Plaquette/w_plaq"));
  EXPECT_EQ(number(applied, group + "Observables/w_plaq"),
            number(run("PLAQUETTE", 2, "", "u"), "/elem/Plaquette/w_plaq"));
  EXPECT_EQ(number(applied, group + "Config_info/made_here"), 7);

  // The group that "Input" repeats makes the same state.
  XMLReader input(applied, group + "Input/Param");
  const GroupXML_t state = readXMLGroup(input, "GaugeState", "Name");
  const auto made = CreateGaugeStateEnv::createState(state, stored("u"));
  for (int mu = 0; mu < Nd; ++mu) EXPECT_TRUE(sameBits(made->getLinks()[mu], stored("fat")[mu]));

  XMLReader record;
  TheNamedObjMap::Instance().get("fat").getRecordXML(record);
  EXPECT_EQ(number(record, "/made_here"), 7);
  EXPECT_THROW(run("APPLY_GAUGE_STATE", 1, stoutState, "u", "fat"), std::string); // the id is taken
}

// The statement may be several, parted by semicolons as in AnotherType, but a comma outside
// parentheses would begin another macro argument.
#define REFUSED(name, text, statement)                                                                                 \
  FATAL_TEST(GluonicMeasurements, name, text)                                                                          \
  {                                                                                                                    \
    prepare();                                                                                                         \
    statement;                                                                                                         \
  }
// Version 2 of this measurement and version 1 of the state are the ones used above, so each
// refused number is one higher.
REFUSED(PlaquetteVersion, "InlinePlaquetteParams::Param_t: 3 unsupported.", run("PLAQUETTE", 3, "", "u"))
REFUSED(StateVersion, "InlineGaugeStateParams::Param_t: 2 unsupported.",
        run("APPLY_GAUGE_STATE", 2, stoutState, "u", "v"))
REFUSED(UnknownField, "PLAQUETTE: map call failed: NamedObjectMap::get : unknown id = v", run("PLAQUETTE", 2, "", "v"))
REFUSED(UnknownState, "PLAQUETTE: map call failed: Factory error: unknown identifier: id = COLD",
        run("PLAQUETTE", 2, "<GaugeState><Name>COLD</Name></GaugeState>", "u"))
REFUSED(NoState, "readXMLGroup", run("APPLY_GAUGE_STATE", 1, "", "u", "v"))
REFUSED(AnotherType, "PLAQUETTE: caught dynamic cast error",
        TheNamedObjMap::Instance().create<LatticePropagator>("prop");
        run("PLAQUETTE", 2, "", "prop"))
} // namespace
