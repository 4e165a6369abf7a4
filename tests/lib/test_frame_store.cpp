// The store of named objects, and the gauge field that every run puts there.
#include "test_frame.h"

#include "meas/inline/io/default_gauge_field.h"
#include "named_objmap.h"

namespace {
// Tests the map from ids to objects with their XML documents, and the default gauge field that is
// kept in it under a fixed id. fillDocument makes a record with one number, and numberIn fetches
// it back through the map. The default field must be set before it is got and can't be set twice
// without a reset. The fatal cases break that order or change the map's entry directly.
NamedObjectMap& store() { return TheNamedObjMap::Instance(); }

void fillDocument(XMLBufferWriter& xml, const std::string& name, int number)
{
  push(xml, name);
  write(xml, "number", number);
  pop(xml);
}

int numberIn(const std::string& id, const std::string& path)
{
  XMLReader record;
  store().get(id).getRecordXML(record);
  int number;
  read(record, path, number);
  return number;
}

TEST(Store, KeepsObjectsWithTheirDocuments)
{
  makeLattice(4, 4, 4, 8);
  LatticeFermion psi;
  gaussian(psi);
  XMLBufferWriter record;
  fillDocument(record, "MakeSource", 5);
  storeObject("psi", psi, "source", record);
  EXPECT_EQ(toDouble(norm2(store().getData<LatticeFermion>("psi") - psi)), 0);
  EXPECT_EQ(numberIn("psi", "/MakeSource/number"), 5); // on every node

  // From a reader, and out again through a writer.
  XMLReader xml(record);
  store().get("psi").setRecordXML(xml);
  XMLBufferWriter copy;
  push(copy, "Config_info");
  // The record goes into the group that is open in the writer, hence the path under Config_info
  // below.
  store().get("psi").getRecordXML(copy);
  pop(copy);
  EXPECT_EQ(valueAt<int>(XMLReader(copy), "/Config_info/MakeSource/number"), 5);

  EXPECT_THROW(store().getData<LatticePropagator>("psi"), std::bad_cast);
  // Ids are unique and compared with their case, so Psi is unknown below. None of these refused
  // calls may harm the stored object, which is compared with psi again afterwards.
  EXPECT_EQ(thrownBy([] { store().create<LatticeReal>("psi"); }), "NamedObjectMap::create : duplicate id = psi\n");
  EXPECT_EQ(thrownBy([] { store().get("Psi"); }), "NamedObjectMap::get : unknown id = Psi\n");
  EXPECT_EQ(thrownBy([] { store().erase("Psi"); }), "NamedObjectMap::erase : erasing unknown id = Psi\n");
  EXPECT_EQ(toDouble(norm2(store().getData<LatticeFermion>("psi") - psi)), 0);

  store().erase("psi");
  EXPECT_FALSE(store().exists("psi"));
}

TEST(DefaultGaugeField, IsACopy)
{
  makeLattice(4, 4, 4, 8);
  GaugeField u(Nd), v;
  for (auto& link : u) gaussian(link);
  XMLBufferWriter record, file, made;
  fillDocument(record, "unit", 3);

  // Clears what an earlier test may have left, since set refuses to run twice.
  InlineDefaultGaugeField::reset();
  InlineDefaultGaugeField::set(u, record);
  const double before = toDouble(norm2(u[3]));
  // Clearing the caller's field after set shows that the map holds a copy: v[3] must still have
  // the norm taken before.
  u[3] = zero;
  InlineDefaultGaugeField::get(v, file, made);
  EXPECT_EQ(toDouble(norm2(v[3])), before);
  EXPECT_EQ(numberIn(InlineDefaultGaugeField::getId(), "/unit/number"), 3);
  EXPECT_EQ(valueAt<int>(XMLReader(file), "/gauge/id"), 0);

  InlineDefaultGaugeField::reset();
  EXPECT_FALSE(store().exists("default_gauge_field"));
  InlineDefaultGaugeField::set(u, record);
  // With the entry already erased by hand, the reset that follows must cope with its absence.
  store().erase("default_gauge_field");
  InlineDefaultGaugeField::reset();
}

void setDefault()
{
  makeLattice(4, 4, 4, 8);
  GaugeField u(Nd);
  u = 1.0;
  XMLBufferWriter record;
  InlineDefaultGaugeField::set(u, record);
}
void getDefault()
{
  GaugeField u;
  XMLBufferWriter file, record;
  InlineDefaultGaugeField::get(u, file, record);
}
FATAL_TEST(DefaultGaugeField, SetTwice, "set: gauge field already initialized")
{
  setDefault();
  setDefault();
}
FATAL_TEST(DefaultGaugeField, NotSet, "get: gauge field not initialized") { getDefault(); }
FATAL_TEST(DefaultGaugeField, Erased, "get: error message: NamedObjectMap::get : unknown id = default_gauge_field")
{
  setDefault();
  // The default still counts as set after this, so get fails at the lookup and not with the
  // message for a field that was never set.
  store().erase("default_gauge_field");
  getDefault();
}
FATAL_TEST(DefaultGaugeField, Replaced, "get: cast error")
{
  setDefault();
  store().erase("default_gauge_field");
  // The id is found again but with another type, so get fails at the cast.
  store().create<LatticeReal>("default_gauge_field");
  getDefault();
}
} // namespace
