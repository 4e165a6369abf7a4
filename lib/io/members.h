// Lists the members of a parameter record once, for reading it from XML and for writing it:
//
//   struct Params
//   {
//     Real rho;
//     int n_smear = 1;
//     GroupXML_t state;
//     std::string gauge_id;
//
//     void members(Members& m)
//     {
//       m.version(2);
//       m.required("rho", rho);
//       m.optional("n_smear", n_smear); // keeps its value if the input has none
//       m.kind("GaugeState", "Name", state);
//       m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
//       if (m.reading() && n_smear < 0) abortRun(...);
//     }
//   };
//
// This file gives such a record its read and write functions, so it can be a member of other records too. A record that
// has old versions, or is written in another form than it is read, defines read and write itself.
#pragma once

#include "io/xml_group_reader.h"

#include <functional>
#include <utility>

namespace Kestrel {
// Throws std::string if a text holds XML markup: writers do not escape it, so it would break the document it is written
// to.
void requirePlainText(const std::string& name, const std::string& text);

class Members
{
public:
  explicit Members(XMLReader& xml) : in(&xml) {}
  explicit Members(XMLWriter& xml) : out(&xml) {}

  bool reading() const { return in; }

  template <class T> void required(const std::string& name, T& value)
  {
    if (!in) return write(*out, name, std::as_const(value));
    read(*in, name, value);
    if constexpr (std::is_same_v<T, std::string>) requirePlainText(name, value);
  }

  // When reading, sets value if the input has the element. When writing, always writes it.
  template <class T> void optional(const std::string& name, T& value)
  {
    if (present(name)) required(name, value);
  }

  // When reading, sets value if the input has the element exactly once. When writing, always writes it.
  template <class T> void single(const std::string& name, T& value)
  {
    if (out || in->count(name) == 1) required(name, value);
  }

  // Writes a value, and does nothing when reading.
  template <class T> void echo(const std::string& name, const T& value)
  {
    if (out) write(*out, name, value);
  }

  // When reading, ends the run if the input has another "version" than the supported one; the message begins with
  // `before`. When writing, writes the supported version.
  void version(int supported, const std::string& before = "Input parameter version ");

  // Reads or writes an object's parameters, which group keeps as XML text. For kind("Param", "LinkSmearingType", group)
  // they are the element <Param>, in which <LinkSmearingType> names the kind of smearing.
  void kind(const std::string& name, const std::string& kindTag, GroupXML_t& group);
  // Reads or writes an object's parameters, which group keeps as XML text. If the input has no element `name`, group
  // gets the default that otherwise() returns. The element kindTag names the kind of object.
  void kind(const std::string& name, const std::string& kindTag, GroupXML_t& group, GroupXML_t (*otherwise)());

  // Reads or writes an XML element as text: the string `xml` holds the elements between its two tags.
  void content(const std::string& name, std::string& xml);

  // Reads or writes an XML element with several members. The caller's function list() names them: it calls required(),
  // optional() and so on for each.
  void group(const std::string& name, const std::function<void()>& list);

private:
  bool present(const std::string& name) const { return out || in->count(name) > 0; }

  XMLReader* in = nullptr;
  XMLWriter* out = nullptr;
};

template <class Record>
concept ListsMembers = requires(Record& record, Members& m)
{
  record.members(m);
};
} // namespace Kestrel

// Defines read() and write() for every record that has a function members(). They stand in the namespace of XMLReader,
// where the compiler finds them for records of any namespace.
namespace Wren {
template <Kestrel::ListsMembers Record> void read(XMLReader& xml, const std::string& path, Record& record)
{
  Kestrel::Members m(xml);
  m.group(path, [&] { record.members(m); });
}

template <Kestrel::ListsMembers Record> void write(XMLWriter& xml, const std::string& path, const Record& record)
{
  Kestrel::Members m(xml);
  m.group(path, [&] { const_cast<Record&>(record).members(m); }); // writing changes no member
}
} // namespace Wren
