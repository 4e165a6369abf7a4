// A measurement of one number in the frame that all share.
#include "test_frame.h"

#include "io/inline_io.h"
#include "meas/inline/inline_measurement.h"
#include "meas/inline/make_xml_file.h"

namespace {
// Runs a small measurement, the squared norm of the first link field, through the frame.
// measurements() registers the kind, wraps the given elements in a document and reads them into a
// list of handles; calling one with an update number and a writer leads to func. The gauge field
// has to be in the named object map before that call, and the tests that store it erase it at
// their end. The fatal cases stop at reading the parameters, at finding the field or at naming the
// file.
struct InlineLinkNormParams : InlineParams
{
  std::string gauge_id;
};
void read(XMLReader& xml, const std::string& path, InlineLinkNormParams& params)
{
  // A reader placed at path, so that the lookup below is relative to this element.
  XMLReader entry(xml, path);
  read(entry, "NamedObject/gauge_id", params.gauge_id);
}
void write(XMLWriter& xml, const std::string& path, const InlineLinkNormParams& params)
{
  push(xml, path);
  write(xml, "gauge_id", params.gauge_id);
  pop(xml);
}

class InlineLinkNorm : public InlineMeasurement<InlineLinkNormParams>
{
public:
  // name is what an element's Name must match, group is the tag that the output goes under, and
  // readError starts the message when the parameters can't be read.
  static constexpr MeasurementKind kind{
      .name = "LINK_NORM", .group = "link_norm", .readError = "InlineLinkNormParams: Caught Exception reading XML: "};
  using InlineMeasurement::InlineMeasurement;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) override
  {
    XMLBufferWriter gauge_xml;
    // Looks the field up by its id and fills gauge_xml with the document stored beside it, which
    // is written below as Config_info.
    const auto& u = gaugeField(params.gauge_id, gauge_xml);
    // Opens the group with update_no as its first element; the pop at the end closes it.
    pushGroup(xml_out, update_no);
    proginfo(xml_out);
    write(xml_out, "Input", params);
    write(xml_out, "Config_info", gauge_xml);
    writeOutputVersion(xml_out, 3);
    write(xml_out, "norm2", norm2(u[0]));
    pop(xml_out);
  }
};

multi1d<Handle<AbsInlineMeasurement>> measurements(const std::string& elements)
{
  // Static, so that the many calls of this function register the kind once per process.
  static bool registered = false;
  registerOnce(registered, {registerMeasurement<InlineLinkNorm>});
  XMLReader xml = parse("<InlineMeasurements>" + elements + "</InlineMeasurements>");
  multi1d<Handle<AbsInlineMeasurement>> list;
  read(xml, "/InlineMeasurements", list);
  return list;
}

std::string entry(const std::string& more, const std::string& gauge_id = "u")
{
  return "<elem><Name>LINK_NORM</Name>" + more + "<NamedObject><gauge_id>" + gauge_id +
         "</gauge_id></NamedObject></elem>";
}

void storeUnitField(const std::string& id)
{
  makeLattice(4, 4, 4, 8);
  GaugeField u(Nd);
  u = 1.0;
  XMLBufferWriter record;
  push(record, "unit");
  write(record, "made", 7);
  pop(record);
  storeObject(id, u, "gauge", record);
}

TEST(Measurement, WritesItsGroup)
{
  storeUnitField("u");
  XMLBufferWriter out;
  (*measurements(entry(""))[0])(5, out);
  XMLReader xml(out);
  XMLReader group(xml, "/link_norm");
  // The six are update_no, ProgramInfo, Input, Config_info, Output_version and norm2.
  EXPECT_EQ(group.count("*"), 6);
  EXPECT_EQ(group.count("*[1][self::update_no]"), 1);
  // A unit matrix of three colors has squared norm 3, and 4*4*4*8 makes 512 sites, so norm2 is
  // 1536.
  for (const auto& [path, value] :
       std::initializer_list<std::pair<const char*, int>>{{"update_no", 5},
                                                          {"Config_info/unit/made", 7},
                                                          {"Output_version/out_version", 3},
                                                          {"norm2", 3 * 512},
                                                          {"ProgramInfo/Setgeom/total_volume", 512}}) {
    int found;
    read(group, path, found);
    EXPECT_EQ(found, value) << path;
  }
  TheNamedObjMap::Instance().erase("u");
}

TEST(Measurement, WritesAFileOfItsOwn)
{
  storeUnitField("u");
  const std::string name = "link_norm." + std::to_string(Layout::numNodes()) + ".xml";
  XMLBufferWriter out;
  (*measurements(entry("<xml_file>" + name + "</xml_file>"))[0])(0, out);
  XMLReader main(out);
  // With an xml_file the main output keeps two elements, one of them the file's name; the results,
  // norm2 among them, are in that file.
  EXPECT_EQ(main.count("/link_norm/*"), 2);
  EXPECT_EQ(valueAt<std::string>(XMLReader(out), "/link_norm/xml_file"), name);
  EXPECT_EQ(valueAt<double>(XMLReader(name), "/link_norm/norm2"), 3 * 512);
  TheNamedObjMap::Instance().erase("u");
}

TEST(Measurement, FrequencyIsOneUnlessGivenOnce)
{
  const std::string five = "<Frequency>5</Frequency>";
  // The third element carries Frequency twice, which counts as not given and leaves the default of
  // 1.
  const auto list = measurements(entry("") + entry(five) + entry(five + five));
  ASSERT_EQ(list.size(), 3);
  EXPECT_EQ(list[0]->getFrequency(), 1u);
  EXPECT_EQ(list[1]->getFrequency(), 5u);
  EXPECT_EQ(list[2]->getFrequency(), 1u);
}

TEST(Measurement, UnknownNamesReachTheCaller)
{
  // Names are matched with their case, so Link_Norm is unknown. The error arrives as a thrown
  // string, where the cases below end the program.
  const std::string thrown = thrownBy([] { measurements("<elem><Name>Link_Norm</Name></elem>"); });
  EXPECT_NE(thrown.find("Factory error: unknown identifier: id = Link_Norm\n"), std::string::npos) << thrown;
}

FATAL_TEST(Measurement, WithoutName, "Caught Exception Reading XML: ") { measurements("<elem/>"); }
FATAL_TEST(Measurement, WithoutParameters, "InlineLinkNormParams: Caught Exception reading XML: ")
{
  // The name is known, but there is no NamedObject to read gauge_id from.
  measurements("<elem><Name>LINK_NORM</Name></elem>");
}
FATAL_TEST(Measurement, UnknownField, "LINK_NORM: map call failed: NamedObjectMap::get : unknown id = v")
{
  XMLBufferWriter out;
  (*measurements(entry("", "v"))[0])(0, out);
}
FATAL_TEST(Measurement, OtherObject, "LINK_NORM: caught dynamic cast error")
{
  makeLattice(4, 4, 4, 8);
  // The id exists but holds another type, so the lookup succeeds and the cast fails.
  TheNamedObjMap::Instance().create<LatticeReal>("v");
  XMLBufferWriter out;
  (*measurements(entry("", "v"))[0])(0, out);
}
FATAL_TEST(Measurement, FileWithoutName, "makeXMLFileName: empty xml file") { makeXMLFileName("", 0); }
} // namespace
