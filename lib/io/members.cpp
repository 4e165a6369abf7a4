/*
 * Carries out a record's member list in either direction, depending on whether the object holds a
 * reader or a writer.
 */
#include "io/members.h"

namespace Kestrel {
void requirePlainText(const std::string& name, const std::string& text)
{
  for (const char* markup : {"&", "<", "]]>"})
    if (text.find(markup) != text.npos) throw name + " must not hold \"" + markup + "\": " + text;
}

void Members::version(int supported, const std::string& before)
{
  // When writing, this initial value is what goes out, so the check below matters only for
  // reading.
  int version = supported;
  required("version", version);
  if (version != supported) abortRun(before + std::to_string(version) + " unsupported.");
}

void Members::kind(const std::string& name, const std::string& kindTag, GroupXML_t& group)
{
  // Writing uses neither name nor kindTag: the stored text must bring its own enclosing tag.
  if (in)
    group = readXMLGroup(*in, name, kindTag);
  else
    *out << group.xml;
}

void Members::kind(const std::string& name, const std::string& kindTag, GroupXML_t& group, GroupXML_t (*otherwise)())
{
  if (present(name))
    kind(name, kindTag, group);
  else
    group = otherwise();
}

void Members::content(const std::string& name, std::string& xml)
{
  if (out) return write(*out, name, xml);
  std::ostringstream text;
  XMLReader(*in, name).printCurrentContext(text);
  xml = text.str();
}

void Members::group(const std::string& name, const std::function<void()>& list)
{
  // Members of "." belong to the enclosing element, so no tag is opened.
  if (out && name == ".") return list();
  if (out) {
    push(*out, name);
    list();
    return pop(*out);
  }
  XMLReader inner(*in, name);
  // The list calls back into this object, so its reads must go to the inner element. The old
  // reader returns even after an exception, since inner dies with this call.
  XMLReader* const outer = std::exchange(in, &inner);
  try {
    list();
  } catch (...) {
    in = outer;
    throw;
  }
  in = outer;
}
} // namespace Kestrel
