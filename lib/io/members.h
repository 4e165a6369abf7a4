// One list of a record's members serves both its reading and its writing:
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
//       m.optional("n_smear", n_smear); // where the input has none, it stays what it is
//       m.kind("GaugeState", "Name", state);
//       m.group("NamedObject", [&] { m.required("gauge_id", gauge_id); });
//       if (m.reading() && n_smear < 0) abortRun(...);
//     }
//   };
//
// Such a record has its read and write, and is a member of others like any number. Records with old versions, or whose
// echo is no mirror image of their input, have the two functions written out.
#pragma once

#include "io/xml_group_reader.h"

#include <functional>
#include <utility>

namespace Kestrel {
// Throws std::string for a text that would break the document it is written back to: writers do not escape.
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

  // Always written.
  template <class T> void optional(const std::string& name, T& value)
  {
    if (present(name)) required(name, value);
  }

  // The same, but an input that has it more than once counts as one without it.
  template <class T> void single(const std::string& name, T& value)
  {
    if (out || in->count(name) == 1) required(name, value);
  }

  // Written, and not read.
  template <class T> void echo(const std::string& name, const T& value)
  {
    if (out) write(*out, name, value);
  }

  // The element "version". Another one ends the run with: before, the number found, " unsupported."
  void version(int supported, const std::string& before = "Input parameter version ");

  // A group that a factory reads later, with its kind in kindTag; the second form where the input may leave it out.
  void kind(const std::string& name, const std::string& kindTag, GroupXML_t& group);
  void kind(const std::string& name, const std::string& kindTag, GroupXML_t& group, GroupXML_t (*otherwise)());

  // What an element holds, as XML text.
  void content(const std::string& name, std::string& xml);

  // The members that list names stand in an element of their own.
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

// Beside the reader and the writer they are found for the records of every namespace.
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
