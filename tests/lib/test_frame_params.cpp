// Parameters that many kinds share, and keywords of enumerations.
#include "test_frame.h"

#include "io/aniso_io.h"
#include "io/cfgtype_io.h"
#include "io/enum_io/enum_eigenvectype_io.h"
#include "io/enum_io/enum_type_map.h"
#include "io/members.h"
#include "io/param_io.h"
#include "io/xml_group_reader.h"

#include <cmath>

namespace {
// Checks how parameter groups and enumeration keywords pass between XML and C++ values. Documents
// are parsed from text and read into structs; some structs are also written and read again, which
// holds reader and writer to one layout. Depending on the reader, bad input either throws a string
// or ends the program, and the fatal cases at the end cover the latter.
TEST(XMLGroup, KeepsTheGroupForItsFactory)
{
  XMLReader xml = parse("<a><FermionAction><FermAct>WILSON</FermAct><Kappa>0.11</Kappa></FermionAction></a>");
  XMLReader a(xml, "/a");
  const GroupXML_t group = readXMLGroup(a, "FermionAction", "FermAct");
  EXPECT_EQ(group.id, "WILSON");
  EXPECT_EQ(group.path, "/FermionAction");
  // The kept text is a document of its own with the group as its root, so group.path is valid
  // there and not in the original.
  XMLReader again = parse(group.xml);
  double kappa;
  read(again, group.path + "/Kappa", kappa);
  EXPECT_EQ(kappa, 0.11);
}

struct Listed
{
  int n = 0, steps = 7;
  GroupXML_t state;
  std::string id;

  // One description serves both directions: reading looks members up by name, and writing puts
  // them out in the order of these calls.
  void members(Members& m)
  {
    m.version(2);
    m.required("n", n);
    m.optional("steps", steps);
    // The function supplies the group when State is absent, here one whose Name is PLAIN.
    m.kind("State", "Name", state, [] { return groupOfKind("State", "Name", "PLAIN"); });
    m.group("Ids", [&] { m.required("id", id); });
  }
};

TEST(Members, ReadWhatTheyWrite)
{
  // The first element leaves out steps and State and gets 7 and PLAIN. The second has its members
  // in another order, which must not matter.
  XMLReader xml = parse("<a><elem><version>2</version><n>3</n><Ids><id>x</id></Ids></elem><elem><Ids><id>y</id></Ids>"
                        "<State><Name>STOUT</Name></State><steps>1</steps><n>4</n><version>2</version></elem></a>");
  multi1d<Listed> first, again;
  read(xml, "/a", first);
  XMLBufferWriter echo;
  write(echo, "b", first);
  XMLReader written(echo);
  read(written, "/b", again);
  // XPath counts from 1, so this is the element that had no steps: the default is written too,
  // third after version and n.
  EXPECT_EQ(written.count("/b/elem[1]/*[3][self::steps]"), 1);
  for (const auto& list : {first, again}) {
    EXPECT_EQ(std::tie(list[0].n, list[0].steps, list[0].state.id, list[0].id), std::tuple(3, 7, "PLAIN", "x"));
    EXPECT_EQ(std::tie(list[1].n, list[1].steps, list[1].state.id, list[1].id), std::tuple(4, 1, "STOUT", "y"));
  }

  // Ids is there but its required id is not, so the read must throw.
  XMLReader without = parse("<a><version>2</version><n>3</n><Ids/></a>");
  EXPECT_THROW(read(without, "/a", first[0]), std::string);
}

TEST(Anisotropy, IsReadOnlyWhereThereIsOne)
{
  const auto aniso = [](const std::string& elements) {
    XMLReader xml = parse("<A>" + elements + "</A>");
    AnisoParam_t param;
    // A value that no result shows, so that a read which left nu alone would be noticed.
    param.nu = 7;
    read(xml, "/A", param);
    return std::array{double(param.anisoP), double(param.t_dir), toDouble(param.xi_0), toDouble(param.nu)};
  };
  // With anisoP false the given t_dir of 0 is ignored: the direction is 3 and both factors are 1.
  EXPECT_EQ(aniso("<anisoP>false</anisoP><t_dir>0</t_dir>"), (std::array{0., 3., 1., 1.}));
  EXPECT_EQ(aniso("<anisoP>true</anisoP><t_dir>2</t_dir><xi_0>3.5</xi_0>"), (std::array{1., 2., 3.5, 1.}));
  EXPECT_EQ(aniso("<anisoP>true</anisoP><t_dir>2</t_dir><xi_0>3.5</xi_0><nu>0.8</nu>"), (std::array{1., 2., 3.5, 0.8}));
  EXPECT_THROW(aniso("<anisoP>true</anisoP><t_dir>2</t_dir>"), std::string);
}

TEST(Mass, GoesToKappaAndBack)
{
  // Kappa is 0.5 / (mass + 4): 0.1 gives 0.5 / 4.1, 0.125 leads back to mass 0, and -4 divides by
  // zero and gives infinity.
  EXPECT_EQ(toDouble(massToKappa(Real(0.1))), 0.5 / 4.1);
  EXPECT_EQ(toDouble(kappaToMass(Real(0.125))), 0);
  EXPECT_TRUE(std::isinf(toDouble(massToKappa(Real(-4.0)))));
  multi1d<Real> mass(2);
  mass[0] = 0.1, mass[1] = 0.5;
  EXPECT_NEAR(toDouble(kappaToMass(massToKappa(mass))[1]), 0.5, 1e-14);
  EXPECT_EQ(massToKappa(multi1d<Real>()).size(), 0);
}

TEST(Version, IsReadFromItsGroup)
{
  // The outer version 1 must not be taken for the one in b.
  XMLReader xml = parse("<a><version>1</version><b><version>7</version></b></a>");
  IO_version_t record;
  read(xml, "/a/b", record);
  EXPECT_EQ(record.version, 7);
}

TEST(Configuration, ComesBackAsItWasWritten)
{
  XMLBufferWriter text;
  // The tag given here is not used: the group comes out as Cfg, where the reads below find it.
  write(text, "whatever", Cfg_t{CFG_TYPE_CLASSICAL_SF, "some file"});
  XMLReader xml(text);
  Cfg_t cfg;
  read(xml, "/Cfg", cfg);
  EXPECT_EQ(cfg.cfg_type, CFG_TYPE_CLASSICAL_SF);
  EXPECT_EQ(cfg.cfg_file, "some file");
  std::string keyword;
  read(xml, "/Cfg/cfg_type", keyword);
  EXPECT_EQ(keyword, "CLASSICAL_SF");
}

FATAL_TEST(XMLGroup, WithoutItsKind, "readXMLGroup: caught exception reading XML: ")
{
  XMLReader xml = parse("<a><b/></a>");
  readXMLGroup(xml, "/a/b", "kind");
}
FATAL_TEST(Keyword, Unknown, "No enum CfgType registered for string unit while parsing XML Query cfg_type")
{
  // Keywords are matched with their case, so unit is unknown although UNIT is registered.
  XMLReader xml = parse("<Cfg><cfg_type>unit</cfg_type><cfg_file/></Cfg>");
  Cfg_t cfg;
  read(xml, "/Cfg", cfg);
}
FATAL_TEST(Keyword, ListsThoseAllowed, "  String: SMEW, Int value of enum: 3")
{
  XMLBufferWriter xml;
  write(xml, "x", EigenVecType(1));
}
FATAL_TEST(Keyword, Missing, "Caught Exception parsing XML: ")
{
  XMLReader xml = parse("<Cfg><cfg_file/></Cfg>");
  Cfg_t cfg;
  read(xml, "/Cfg", cfg);
}
FATAL_TEST(Keyword, OfATakenValue, "Enum-String Insertion Failure. Enum=7 String=COLD")
{
  // The value already has a keyword, and a second one for it is refused.
  TheEnumTypeMap<CfgType>::Instance().registerPair("COLD", CFG_TYPE_UNIT);
}
FATAL_TEST(Keyword, Taken, "String-Enum Insertion Failure. Enum=15 String=UNIT")
{
  // The reverse: the value 15 is new, but the keyword UNIT belongs to another value.
  TheEnumTypeMap<CfgType>::Instance().registerPair("UNIT", CfgType(15));
}
} // namespace
