// A group of parameters whose layout depends on a kind that the input names.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Kept as text until the factory of the kind reads it:
//   std::istringstream text(group.xml);
//   XMLReader xml(text);
//   Factory<...>::Instance().createObject(group.id, xml, group.path);
struct GroupXML_t
{
  std::string xml;  // the group's element
  std::string id;   // the name of the kind
  std::string path; // of the group in that text
};

// The group at a path, with the kind that its element kindTag names. What is missing ends the run.
GroupXML_t readXMLGroup(XMLReader& xml, const std::string& path, const std::string& kindTag);

// A group that holds the name of its kind and nothing else: what an input means that leaves the group out. Its text is
// known on the primary node, which alone parses and writes it.
GroupXML_t groupOfKind(const std::string& tag, const std::string& kindTag, const std::string& kind);

// An object of the kind that the group names, from the kind's factory; creation arguments follow.
template <class ObjectFactory, class... Arguments>
auto* createFromGroup(const GroupXML_t& group, Arguments&&... arguments)
{
  std::istringstream text(group.xml);
  XMLReader xml(text);
  return ObjectFactory::Instance().createObject(group.id, xml, group.path, std::forward<Arguments>(arguments)...);
}
} // namespace Kestrel
