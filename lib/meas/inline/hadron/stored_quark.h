// A propagator or a source in the store of named objects, with its two documents.
#pragma once

#include "meas/inline/io/object_transfer.h"

namespace Kestrel {
// A quark's propagator or source in the store, with readers of its two XML documents. Throws what the store throws.
// Collective.
struct StoredQuark : StoredObject<LatticePropagator, XMLReader>
{
  using StoredObject::StoredObject;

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
};
} // namespace Kestrel
