// The records of sources and propagators: all versions read to the same members, and what is written reads back.
#include "test_frame.h"

#include "io/decay_axis.h"
#include "io/fermact_queries.h"
#include "io/qprop_io.h"

namespace {
// The elements are wrapped in a root R, since a document needs a single root while the tests put
// records together from loose pieces.
template <class Record> Record readRecord(const std::string& elements)
{
  XMLReader xml = parse("<R>" + elements + "</R>");
  Record record;
  read(xml, "/R", record);
  return record;
}

// Goes through the written text, so what is checked afterwards is what a file would hold and not
// the members in memory.
template <class Record> XMLReader written(const Record& record)
{
  XMLBufferWriter xml;
  write(xml, "R", record);
  return XMLReader(xml);
}

std::vector<int> toVector(const multi1d<int>& a) { return {a.begin(), a.end()}; }

std::string version(int n) { return "<version>" + std::to_string(n) + "</version>"; }
const std::string invert = "<InvertParam><invType>CG_INVERTER</invType><RsdCG>1e-8</RsdCG></InvertParam>";
// Kappa 0.1 stands for the mass 1 / (2 * 0.1) - 4 = 1, which the propagator test expects.
const std::string bare = "<FermAct>WILSON</FermAct><Kappa>0.1</Kappa>";
// Up to version 6 the rows below put this beside the action; from version 7 on it sits inside, as
// in the next constant.
const std::string boundary = "<boundary>1 1 1 -1</boundary>";
const std::string action =
    "<FermionAction>" + bare + "<FermionBC><FermBC>SIMPLE_FERMBC</FermBC>" + boundary + "</FermionBC></FermionAction>";

// A row of the version table: the elements to read and the members they must lead to. The defaults
// serve rows whose elements say nothing of spins or obsvP.
struct PropVersion
{
  std::string elements;
  QuarkSpinType spins = QUARK_SPIN_TYPE_FULL;
  bool obsvP = true;
};
// Other tests pick rows by index, so a new row belongs at the end. Rows 0 to 3 are versions 4 to
// 7, row 4 is version 7 again with obsvP false, and rows 5 to 7 are versions 8 to 10.
const PropVersion propVersions[] = {
    {version(4) + bare + invert + boundary},
    {version(5) + "<FermionAction>" + bare + "</FermionAction>" + invert + boundary},
    {version(6) + "<FermionAction>" + bare + "</FermionAction><nonRelProp>true</nonRelProp>" + invert + boundary,
     QUARK_SPIN_TYPE_UPPER},
    {version(7) + action + invert + "<nonRelProp>false</nonRelProp>"},
    {version(7) + action + invert + "<nonRelProp>true</nonRelProp><obsvP>false</obsvP>", QUARK_SPIN_TYPE_UPPER, false},
    {version(8) + action + invert + "<nonRelProp>true</nonRelProp><obsvP>true</obsvP>", QUARK_SPIN_TYPE_UPPER},
    {version(9) + action + invert + "<quarkSpinType>LOWER</quarkSpinType><obsvP>false</obsvP>", QUARK_SPIN_TYPE_LOWER,
     false},
    {version(10) + action + invert + "<quarkSpinType>FULL</quarkSpinType><obsvP>true</obsvP>"},
};

TEST(PropagatorRecord, OfEveryVersionReadsAndWritesTheSame)
{
  for (const auto& [elements, spins, obsvP] : propVersions) {
    SCOPED_TRACE(elements);
    KestrelProp_t prop = readRecord<KestrelProp_t>(elements);
    // The first round checks what the old elements gave, the second what came back after writing
    // and reading, so the conversion must lose nothing.
    for (int time = 0; time < 2; ++time) {
      EXPECT_EQ(prop.quarkSpinType, spins);
      EXPECT_EQ(prop.obsvP, obsvP);
      EXPECT_EQ(prop.fermact.id, "WILSON");
      EXPECT_EQ(prop.invParam.id, "CG_INVERTER");
      EXPECT_NEAR(toDouble(getMass(prop.fermact)), 1, 1e-14);
      EXPECT_EQ(toVector(getFermActBoundary(prop.fermact)), (std::vector{1, 1, 1, -1}));
      XMLReader again = written(prop);
      // Whatever version was read, 9 is written, even for the row of version 10.
      EXPECT_EQ(valueAt<int>(written(prop), "/R/version"), 9);
      read(again, "/R", prop);
    }
  }
}

const std::string masses = "<MultiMasses>0.1 0.25</MultiMasses>";

TEST(MultiMassRecord, OfEveryVersionReadsAndWritesTheSame)
{
  // Row 7 is left out because this record refuses version 10. Row 0 has no FermionAction group,
  // which the path below asks for.
  for (const int i : {1, 2, 3, 4, 5, 6}) {
    const auto& [elements, spins, obsvP] = propVersions[i];
    SCOPED_TRACE(elements);
    auto prop = readRecord<KestrelMultiProp_t>(elements + masses + (i >= 5 ? boundary : "")); // ignored from 8 on
    for (int time = 0; time < 2; ++time) {
      EXPECT_EQ(prop.quarkSpinType, spins);
      EXPECT_EQ(prop.fermact.path, "/FermionAction");
      EXPECT_EQ(prop.invParam.id, "CG_INVERTER");
      EXPECT_EQ(toVector(getFermActBoundary(prop.fermact)), (std::vector{1, 1, 1, -1}));
      // Stops here on a wrong size, since the next line would index past the end.
      ASSERT_EQ(prop.MultiMasses.size(), 2);
      EXPECT_EQ(toDouble(prop.MultiMasses[1]), 0.25);
      EXPECT_EQ(valueAt<int>(written(prop), "/R/version"), 9);
      prop = valueAt<KestrelMultiProp_t>(written(prop), "/R");
    }
  }
}

// The values differ from one another, so that one ending up under another's name is noticed in
// expectShell.
const std::string oldShell = "<link_smear_fact>2.5</link_smear_fact><link_smear_num>7</link_smear_num>"
                             "<disp_length>2</disp_length><disp_dir>1</disp_dir>";
const std::string oldSmearing = "<wvf_kind>GAUGE_INV_GAUSSIAN</wvf_kind><wvf_param>3.5</wvf_param>"
                                "<wvfIntPar>20</wvfIntPar>";

// Checks the group that replaces the old flat elements. Values are compared as text, so 3.5 has to
// be written as 3.5 and not with more digits. The old elements hold no no_smear_dir; its 3 agrees
// with the j_decay of the old records.
void expectShell(const GroupXML_t& group)
{
  XMLReader xml = parse(group.xml);
  for (const auto& [path, value] : std::initializer_list<std::pair<std::string, std::string>>{
           {"version", "2"},
           {"SmearingParam/wvf_kind", "GAUGE_INV_GAUSSIAN"},
           {"SmearingParam/wvf_param", "3.5"},
           {"SmearingParam/wvfIntPar", "20"},
           {"SmearingParam/no_smear_dir", "3"},
           {"Displacement/DisplacementType", "SIMPLE_DISPLACEMENT"},
           {"Displacement/disp_length", "2"},
           {"Displacement/disp_dir", "1"},
           {"LinkSmearing/LinkSmearingType", "APE_SMEAR"},
           {"LinkSmearing/link_smear_num", "7"},
           {"LinkSmearing/link_smear_fact", "2.5"},
           {"LinkSmearing/no_smear_dir", "3"}}) {
    std::string found;
    read(xml, group.path + "/" + path, found);
    EXPECT_EQ(found, value) << path;
  }
}

TEST(SourceRecord, OfVersionFiveIsRewritten)
{
  for (const std::string type : {"POINT_SOURCE", "SHELL_SOURCE", "WALL_SOURCE", "RAND_Z2_WALL_SOURCE"}) {
    SCOPED_TRACE(type);
    // The shell group is given for every type, so the types that have no use for it must put up
    // with it.
    PropSourceConst_t source = readRecord<PropSourceConst_t>(
        version(5) + "<source_type>" + type + "</source_type><wave_state>S_WAVE</wave_state><j_decay>3</j_decay>" +
        "<t_source>0 1 2 5</t_source><ShellSource><SourceSmearingParam>" + oldSmearing +
        "</SourceSmearingParam><laplace_power>0</laplace_power>" + oldShell + "</ShellSource>");
    for (int time = 0; time < 2; ++time) {
      EXPECT_EQ(source.source.id, type);
      EXPECT_EQ(source.j_decay, 3);
      // The slice is the entry of t_source along j_decay: entry 3 of 0 1 2 5 is 5.
      EXPECT_EQ(source.t_source, 5);
      // A wall has no single site, so asking it for one must throw, while the slice above stays
      // known.
      if (type.find("WALL") == std::string::npos)
        EXPECT_EQ(toVector(source.getTSrce()), (std::vector{0, 1, 2, 5}));
      else
        EXPECT_THROW(source.getTSrce(), std::string);
      XMLReader again = written(source);
      read(again, "/R", source);
    }
    // Done after both rounds, so the converted group has also survived being written and read.
    if (type == "SHELL_SOURCE") expectShell(source.source);
  }
}

TEST(SourceRecord, BelievesTheGroupOfTheSource)
{
  // The elements outside the group contradict it and must lose: j_decay is 2, not 3, and the slice
  // is entry 2 of 4 3 2 1, which is 2, not 7.
  const PropSourceConst_t source = readRecord<PropSourceConst_t>(
      version(6) + "<Source><SourceType>POINT_SOURCE</SourceType><j_decay>2</j_decay><t_srce>4 3 2 1</t_srce></Source>"
                   "<j_decay>3</j_decay><t_source>7</t_source>");
  EXPECT_EQ(source.j_decay, 2);
  EXPECT_EQ(source.t_source, 2);

  // Within the group a t_source of its own goes before the coordinates, whose entry 3 would give
  // 1.
  const PropSourceConst_t both = readRecord<PropSourceConst_t>(
      version(6) + "<Source><SourceType>S</SourceType><j_decay>3</j_decay><t_srce>4 3 2 1</t_srce>"
                   "<t_source>6</t_source></Source>");
  EXPECT_EQ(both.t_source, 6);
}

TEST(SinkRecord, OfVersionFourIsRewritten)
{
  for (const std::string type : {"POINT_SINK", "SHELL_SINK", "WALL_SINK"}) {
    SCOPED_TRACE(type);
    // The sink follows the scheme of the old source, with its own element names and no slice.
    PropSinkSmear_t sink = readRecord<PropSinkSmear_t>(
        version(4) + "<sink_type>" + type + "</sink_type><wave_state>S_WAVE</wave_state><j_decay>3</j_decay>" +
        "<ShellSink><SinkSmearingParam>" + oldSmearing + "</SinkSmearingParam><laplace_power>0</laplace_power>" +
        oldShell + "</ShellSink>");
    for (int time = 0; time < 2; ++time) {
      EXPECT_EQ(sink.sink.id, type);
      EXPECT_EQ(sink.j_decay, 3);
      XMLReader again = written(sink);
      read(again, "/R", sink);
    }
    if (type == "SHELL_SINK") expectShell(sink.sink);
  }
}

const std::string sourceElements =
    version(6) + "<Source><SourceType>POINT_SOURCE</SourceType><j_decay>3</j_decay><t_srce>1 2 3 4</t_srce></Source>";
const std::string sinkElements = version(5) + "<Sink><SinkType>POINT_SINK</SinkType><j_decay>3</j_decay></Sink>";
// Config_info has two children, one of them nested, so that a loss of siblings or of depth would
// show in expectForward.
const std::string forwardElements = "<PropSink>" + sinkElements + "</PropSink><ForwardProp>" +
                                    propVersions[7].elements + "</ForwardProp><PropSource>" + sourceElements +
                                    "</PropSource><Config_info><a>1</a><b><c/></b></Config_info>";

// Checks one mark from each step of the history. The gauge record is kept as text with several top
// elements, which does not parse alone, hence the extra root around it.
void expectForward(const ForwardProp_t& prop)
{
  EXPECT_EQ(prop.prop_sink.sink.id, "POINT_SINK");
  EXPECT_EQ(prop.forward_prop.fermact.id, "WILSON");
  EXPECT_EQ(toVector(prop.prop_source.getTSrce()), (std::vector{1, 2, 3, 4}));
  XMLReader config = parse("<all>" + prop.config_info + "</all>");
  EXPECT_EQ(config.count("/all/*"), 2);
  EXPECT_EQ(config.count("/all/b/c"), 1);
}

TEST(StoredRecord, KeepsTheGaugeFieldsRecordAsItIs)
{
  ForwardProp_t prop = readRecord<ForwardProp_t>(forwardElements); // a version is not needed
  expectForward(prop);
  XMLReader again = written(prop);
  // Still two children: the record was put back without a second Config_info around it.
  EXPECT_EQ(again.count("/R/Config_info/*"), 2);
  read(again, "/R", prop);
  expectForward(prop);

  // The other two records hold a part of the same steps.
  Propagator_t propagator;
  // Both are read from the document of the full record and have to pass over the steps they do not
  // hold.
  read(again, "/R", propagator);
  EXPECT_EQ(written(propagator).count("/R/*"), 4);
  MakeSourceProp_t source;
  read(again, "/R", source);
  EXPECT_EQ(written(source).count("/R/*"), 3);
}

TEST(StoredRecord, ComesInArrays)
{
  const std::string elem = "<elem>" + forwardElements + "</elem>";
  multi1d<ForwardProp_t> props = readRecord<multi1d<ForwardProp_t>>(elem + elem + elem);
  ASSERT_EQ(props.size(), 3);
  expectForward(props[2]);
  EXPECT_EQ(written(props).count("/R/elem/PropSink"), 3);

  // The message counts elements from 0 but its query from 1, as XPath does, so the empty second
  // element is called 1 and elem[2]. Only the start is compared, because the text of the inner
  // error follows.
  const std::string thrown = thrownBy([&] { readRecord<multi1d<ForwardProp_t>>(elem + "<elem/>"); });
  EXPECT_TRUE(thrown.starts_with("Failed to match element 1 of array with query elem[2]\nQuery returned error: "))
      << thrown;
}

std::string element(const std::string& name, const std::string& text)
{
  return "<" + name + ">" + text + "</" + name + ">";
}
std::string forwardProps(int n)
{
  std::string elems;
  for (int i = 0; i < n; ++i) elems += element("elem", forwardElements);
  return element("ForwardProps", elems);
}
// Lists the names of the record's children in the order written, each followed by a blank, so that
// one comparison covers both presence and order.
template <class Record> std::string childrenOf(const Record& record)
{
  XMLReader xml = written(record);
  std::string names;
  // XPath positions start at 1, so the loop runs up to and including the count.
  for (int i = 1; i <= xml.count("/R/*"); ++i) {
    XMLReader child(xml, "/R/*[" + std::to_string(i) + "]");
    std::ostringstream text;
    child.print(text);
    // The name lies between the opening bracket and the first slash or closing bracket: in
    // <Config_info> the latter is at 12, which gives 11 characters. An attribute would be taken as
    // part of the name.
    names += text.str().substr(1, text.str().find_first_of("/>") - 1) + " ";
  }
  return names;
}

TEST(SequentialRecord, OfBothVersionsCarriesItsForwardPropagators)
{
  // This j_decay of 2 differs from the 3 of the sink elements, which shows where the value is
  // taken from.
  const std::string sink = "<t_sink>5</t_sink><sink_mom>1 0 -1</sink_mom><j_decay>2</j_decay>";
  // Version 1 must give 3 in spite of the 2 among its elements; version 2 keeps the 2 given inside
  // its group.
  for (const auto& [source, j_decay] :
       {std::pair(version(1) + "<seq_src>NUCL_U_UNPOL</seq_src>" + sink, 3),
        std::pair(version(2) + element("SeqSource", "<SeqSourceType>NUCL_U_UNPOL</SeqSourceType>" + sink), 2)}) {
    auto prop = readRecord<SequentialProp_t>(
        element("SeqProp", propVersions[6].elements) + element("SeqSourceSinkSmear", sinkElements) +
        element("SeqSource", source) + forwardProps(3) + "<Config_info><unit/></Config_info>");
    for (int time = 0; time < 2; ++time) {
      EXPECT_EQ(prop.seq_prop.quarkSpinType, QUARK_SPIN_TYPE_LOWER);
      EXPECT_EQ(prop.seq_source_sink_smear.sink.id, "POINT_SINK");
      EXPECT_EQ(prop.seq_source.seqsrc.id, "NUCL_U_UNPOL");
      EXPECT_EQ(prop.seq_source.t_sink, 5);
      EXPECT_EQ(prop.seq_source.j_decay, j_decay);
      EXPECT_EQ(toVector(prop.seq_source.sink_mom), (std::vector{1, 0, -1}));
      // Printing the element adds a line end. The second round shows that no further one is added
      // each time.
      EXPECT_EQ(prop.config_info, "<unit/>\n");
      ASSERT_EQ(prop.forward_props.size(), 3);
      expectForward(prop.forward_props[2]);
      prop = valueAt<SequentialProp_t>(written(prop), "/R");
    }
    EXPECT_EQ(childrenOf(prop), "version SeqProp SeqSourceSinkSmear SeqSource ForwardProps Config_info ");
    // The source record is read from the full document and leaves SeqProp out, since no propagator
    // has been solved for yet.
    EXPECT_EQ(childrenOf(valueAt<SequentialSource_t>(written(prop), "/R")),
              "version SeqSourceSinkSmear SeqSource ForwardProps Config_info ");
  }
  // A fresh record must already have three components, all zero.
  EXPECT_EQ(toVector(SeqSource_t().sink_mom), (std::vector{0, 0, 0}));
}

const std::string diracBasis = "<Dirac_basis>true</Dirac_basis>";

TEST(ContractionRecord, HoldsItsQuarks)
{
  // The old form has no version and no Dirac_basis, and its propagators stand under numbered
  // names. It must read as three quarks and a false basis.
  const auto old =
      readRecord<QQQBarcomp_t>(element("Propagator1", forwardElements) + element("Propagator2", forwardElements) +
                               element("Propagator3", forwardElements));
  const auto baryon = valueAt<QQQBarcomp_t>(written(old), "/R");
  EXPECT_FALSE(baryon.dirac_basis);
  expectForward(baryon.forward_props[2]);
  EXPECT_EQ(childrenOf(baryon), "version Dirac_basis ForwardProps ");

  XMLBufferWriter xml;
  push(xml, "QQbar");
  // The path "." writes into the group that is already open, so the record lands directly in QQbar
  // and not in a child of it.
  write(xml, ".", readRecord<QQbarMescomp_t>(version(5) + diracBasis + forwardProps(2)));
  pop(xml);
  const auto meson = valueAt<QQbarMescomp_t>(XMLReader(xml), "/QQbar");
  EXPECT_TRUE(meson.dirac_basis);
  expectForward(meson.forward_props[1]);
}

// A group as the queries expect it: its text, an id, and the path of the root that the lookups
// start from.
GroupXML_t fermact(const std::string& elements) { return {"<F>" + elements + "</F>", "WILSON", "/F"}; }

TEST(FermActQueries, FindTheMassAndTheBoundary)
{
  const auto mass = [](const std::string& elements) { return toDouble(getMass(fermact(elements))); };
  // Mass goes before Kappa, which alone would give 1.
  EXPECT_EQ(mass("<Kappa>0.1</Kappa><Mass>0.3</Mass>"), 0.3);
  // 1 / (2 * 0.125) - 4 = 0, a mass that must not be mistaken for a missing one.
  EXPECT_EQ(mass("<Kappa>0.125</Kappa>"), 0);
  EXPECT_EQ(mass("<m_q>0.05</m_q>"), 0.05);
  EXPECT_EQ(thrownBy([&] { mass(""); }), "Neither Mass nor Kappa found");

  // A decoy with other values: when it stands beside a boundary inside a group, the inner one has
  // to win.
  const std::string outer = "<boundary>2 2 2 2</boundary>";
  // Gives no boundary list, so the answer must come from the name alone and be all ones.
  const std::string periodic = "<FermionBC><FermBC>PERIODIC_FERMBC</FermBC></FermionBC>";
  const std::vector<int> list{1, 1, 1, -1}, ones{1, 1, 1, 1};
  // The rows go from the deepest place of the boundary to the outermost, then to names that imply
  // one. A list of three comes back as it is; its length is not judged here.
  for (const auto& [elements, expected] : std::initializer_list<std::pair<std::string, std::vector<int>>>{
           {"<FermState><FermionBC>" + boundary + "</FermionBC></FermState>" + outer, list},
           {"<FermionBC>" + boundary + "</FermionBC>" + outer, list},
           {"<FermState>" + boundary + "</FermState>", list},
           {boundary, list},
           {"<boundary>1 1 -1</boundary>", {1, 1, -1}},
           {"<FermState>" + periodic + "</FermState>", ones},
           {periodic, ones},
           {"<FermState><Name>PERIODIC_FERM_STATE</Name></FermState>", ones}})
    EXPECT_EQ(toVector(getFermActBoundary(fermact(elements))), expected) << elements;
  EXPECT_EQ(thrownBy([&] { getFermActBoundary(fermact("")); }), "Error: neither FermionBC group nor boundary found");
}

TEST(DecayAxis, RefusesWhatIndexesNothing)
{
  makeLattice(4, 4, 4, 8);
  // Slices wrap around the extent 8: -3 becomes 5, where the plain remainder of C++ would stay
  // negative, and 16 becomes 0.
  EXPECT_EQ(sliceOnLattice(-3, 3), 5);
  EXPECT_EQ(sliceOnLattice(16, 3), 0);
  EXPECT_EQ(entryAlong(toArray({1, 1, 1, -1}), 3), -1);
  // Three entries reach up to index 2, so asking along axis 3 must throw instead of reading past
  // the end.
  multi1d<int> three(3);
  three = 1;
  EXPECT_THROW(entryAlong(three, 3), std::string);
  for (int j_decay : {-1, 4}) EXPECT_THROW(sliceOnLattice(0, j_decay), std::string);
}

// One below the lowest version in the table. The version alone is enough, as it is judged before
// other elements are missed.
FATAL_TEST(PropagatorRecord, Version3, "KestrelProp parameter version 3 unsupported.")
{
  readRecord<KestrelProp_t>(version(3));
}
FATAL_TEST(PropagatorRecord, Version11, "KestrelProp parameter version 11 unsupported.")
{
  readRecord<KestrelProp_t>(version(11));
}
// Row 7 already has its boundary inside the action, and a second one beside it must stop the
// reading.
FATAL_TEST(PropagatorRecord, Misplaced, "KestrelProp: paranoia check - found a misplaced boundary")
{
  readRecord<KestrelProp_t>(propVersions[7].elements + boundary);
}
// The single-mass record accepts version 10, this one ends at 9.
FATAL_TEST(MultiMassRecord, Version10, "KestrelMultiProp parameter version 10 unsupported.")
{
  readRecord<KestrelMultiProp_t>(version(10));
}
FATAL_TEST(MultiMassRecord, Misplaced, "KestrelMultiProp: paranoia check - found a misplaced boundary")
{
  // Row 3 is version 7, where a boundary outside stops the reading; the test above adds the same
  // one to versions 8 and 9 without harm.
  readRecord<KestrelMultiProp_t>(propVersions[3].elements + masses + boundary);
}
FATAL_TEST(SequentialRecord, Version3, "SeqSource parameter version 3 unsupported.")
{
  readRecord<SeqSource_t>(version(3));
}
FATAL_TEST(ContractionRecord, ThreeQuarks, "QQbarMescomp: unexpected number of forward_props = 3")
{
  // A meson takes two quarks and a baryon, in the next case, three. A wrong number must be
  // reported, not cut down or filled up.
  readRecord<QQbarMescomp_t>(diracBasis + forwardProps(3));
}
FATAL_TEST(ContractionRecord, TwoQuarks, "QQQBarcomp: unexpected number of forward_props = 2")
{
  readRecord<QQQBarcomp_t>(version(2) + diracBasis + forwardProps(2));
}
FATAL_TEST(ContractionRecord, Version3, "QQQBarcomp parameter version 3 unsupported.")
{
  readRecord<QQQBarcomp_t>(version(3));
}
FATAL_TEST(SourceRecord, Version7, "PropSourceConst parameter version 7 unsupported.")
{
  readRecord<PropSourceConst_t>(version(7));
}
FATAL_TEST(SourceRecord, NoSlice, "PropSourceConst: Error reading source: neither t_source nor t_srce found")
{
  // Everything but the slice is there, so it is the lack of both elements that has to be named.
  readRecord<PropSourceConst_t>(version(6) + "<Source><SourceType>S</SourceType><j_decay>3</j_decay></Source>");
}
FATAL_TEST(SourceRecord, ThreeCoordinates, "PropSourceConst: Error reading source: t_srce not expected size")
{
  readRecord<PropSourceConst_t>(
      version(6) + "<Source><SourceType>S</SourceType><j_decay>3</j_decay><t_srce>0 0 0</t_srce></Source>");
}
FATAL_TEST(SourceRecord, NoDirection, "PropSourceConst: Error reading source: j_decay should be a direction")
{
  // 4 is the first value past the axes 0 to 3. It would also index past the four coordinates given
  // here.
  readRecord<PropSourceConst_t>(
      version(6) + "<Source><SourceType>S</SourceType><j_decay>4</j_decay><t_srce>0 0 0 0</t_srce></Source>");
}
FATAL_TEST(SourceRecord, OldWave, "PropSourceConst: Error reading source: version 5 only supports S_WAVE")
{
  // The elements after wave_state are missing, yet the message must be about the wave, so that
  // check has to come first.
  readRecord<PropSourceConst_t>(version(5) + "<source_type>POINT_SOURCE</source_type><wave_state>P_WAVE</wave_state>");
}
FATAL_TEST(SinkRecord, OldType,
           "PropSinkSmear: Error reading sink: Unsupported sink type= WALL_SOURCE  in file= lib/io")
{
  // A type that is valid for sources has no meaning for a sink and must not slip through the
  // conversion.
  readRecord<PropSinkSmear_t>(version(4) + "<sink_type>WALL_SOURCE</sink_type><wave_state>S_WAVE</wave_state>");
}
FATAL_TEST(SinkRecord, NoDirection, "PropSinkSmear: Error reading sink: ")
{
  // j_decay stands outside the Sink group and must not be taken in place of the missing one
  // inside.
  readRecord<PropSinkSmear_t>(version(5) + "<Sink><SinkType>POINT_SINK</SinkType></Sink><j_decay>3</j_decay>");
}
FATAL_TEST(SmearRecord, Version5, "PropSourceSmear parameter version 5 unsupported.")
{
  readRecord<PropSourceSmear_t>(version(5));
}
} // namespace
