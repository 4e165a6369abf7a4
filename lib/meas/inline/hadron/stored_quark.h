// A propagator or a source in the store of named objects, with its two documents.
#pragma once

#include "named_objmap.h"

namespace Kestrel {
// Throws what the store throws. Collective.
struct StoredQuark
{
  explicit StoredQuark(const std::string& id) : field(TheNamedObjMap::Instance().getData<LatticePropagator>(id))
  {
    TheNamedObjMap::Instance().get(id).getFileXML(file_xml);
    TheNamedObjMap::Instance().get(id).getRecordXML(record_xml);
  }

  template <class Header> Header header(const std::string& path)
  {
    Header header;
    read(record_xml, path, header);
    return header;
  }

  void writeDocuments(XMLWriter& xml, const std::string& fileName, const std::string& recordName)
  {
    write(xml, fileName, file_xml);
    write(xml, recordName, record_xml);
  }

  const LatticePropagator& field;
  XMLReader file_xml, record_xml;
};
} // namespace Kestrel
