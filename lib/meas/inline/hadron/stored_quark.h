// A propagator or a source in the store of named objects, with its two documents.
#pragma once

#include "meas/inline/io/object_transfer.h"

namespace Kestrel {
// A named propagator or source with its XML. Throws std::string for an unknown name, std::bad_cast for another type.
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
