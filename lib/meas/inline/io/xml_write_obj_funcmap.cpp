/*
 * Writes a stored object as an XML file: under a root named after the type come the file XML, the
 * record XML and the object's values. dumpSites has one form for a single lattice field and one
 * for an array of links.
 */
#include "meas/inline/io/xml_write_obj_funcmap.h"

#include "meas/inline/io/object_transfer.h"

namespace Kestrel::XMLWriteObjCallMapEnv {
namespace {
template <class T> void dumpSites(XMLWriter& xml, const OLattice<T>& field) { xml << field; }

void dumpSites(XMLWriter& xml, const GaugeField& u)
{
  for (const LatticeColorMatrix& link : u) {
    push(xml, "elem");
    xml << link;
    pop(xml);
  }
}

// root is a template argument, which cannot be a string literal, hence the named arrays below.
template <class T, const char* root> void XMLWriteField(const std::string& id, const std::string& file)
{
  // Comes before the file is opened, so an unknown id or a wrong type throws before XMLFileWriter
  // is reached.
  const StoredObject<T> object(id);
  XMLFileWriter xml(file, true);
  push(xml, root);
  write(xml, "FileXML", object.file_xml);
  write(xml, "RecordXML", object.record_xml);
  push(xml, "Object");
  dumpSites(xml, object.data);
  pop(xml);
  pop(xml);
  xml.close();
}

// Each is the name of a type and the root element of its files.
constexpr char propagator[] = "LatticePropagator";
constexpr char fermion[] = "LatticeFermion";
constexpr char staggered[] = "LatticeStaggeredPropagator";
constexpr char links[] = "Multi1dLatticeColorMatrix";
} // namespace

bool registerAll()
{
  return registerTypes<XMLWriteObjCallMap>({
      {propagator, XMLWriteField<LatticePropagator, propagator>},
      {fermion, XMLWriteField<LatticeFermion, fermion>},
      {staggered, XMLWriteField<LatticeStaggeredPropagator, staggered>},
      {links, XMLWriteField<GaugeField, links>},
  });
}
} // namespace Kestrel::XMLWriteObjCallMapEnv
