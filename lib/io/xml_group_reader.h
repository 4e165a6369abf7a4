// A group of parameters whose members depend on a kind that the input names in it, such as a source or a solver.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// A group of parameters, kept as XML text until createFromGroup makes an object from it.
struct GroupXML_t
{
  std::string xml;  // the group's element
  std::string id;   // the name of the kind
  std::string path; // where the group is in xml
};

// Reads the group of parameters at path, whose element kindTag names its kind. If either is missing, the run ends.
GroupXML_t readXMLGroup(XMLReader& xml, const std::string& path, const std::string& kindTag);

// Makes a group that holds only the name of its kind, as the default for an input without the group. Its text is empty
// on all nodes but the primary one, which alone parses and writes XML.
GroupXML_t groupOfKind(const std::string& tag, const std::string& kindTag, const std::string& kind);

// Makes an object of the kind that the group names. Any further arguments go to the function that makes it.
template <class ObjectFactory, class... Arguments>
auto* createFromGroup(const GroupXML_t& group, Arguments&&... arguments)
{
  std::istringstream text(group.xml);
  XMLReader xml(text);
  return ObjectFactory::Instance().createObject(group.id, xml, group.path, std::forward<Arguments>(arguments)...);
}
} // namespace Kestrel
