// A parameter record can be read by the function read or by a constructor, and written by the function write or by a
// member writeXML. It defines one of the two pairs; this file supplies the other.
#pragma once

#include "io/members.h"

// For the body of a record with a members function: its constructors and writeXML.
#define KESTREL_RECORD_FORMS(Record)                                                                                   \
  Record() = default;                                                                                                  \
  Record(XMLReader& xml, const std::string& path) { read(xml, path, *this); }                                          \
  void writeXML(XMLWriter& xml, const std::string& path) const { write(xml, path, *this); }

namespace Kestrel {
template <class Record>
concept ReadsItself = !ListsMembers<Record> && requires(const Record& record, XMLReader& in, XMLWriter& out)
{
  record.writeXML(out, "");
  Record(in, "");
};
} // namespace Kestrel

namespace Wren {
template <Kestrel::ReadsItself Record> void read(XMLReader& xml, const std::string& path, Record& record)
{
  record = Record(xml, path);
}

template <Kestrel::ReadsItself Record> void write(XMLWriter& xml, const std::string& path, const Record& record)
{
  record.writeXML(xml, path);
}
} // namespace Wren
