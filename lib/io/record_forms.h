// A record of parameters is read by read or by its constructor from a reader and a path, and written by write or by its
// member writeXML. It defines one pair, and has the other from here.
#pragma once

#include "io/members.h"

// In a record that lists its members.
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
