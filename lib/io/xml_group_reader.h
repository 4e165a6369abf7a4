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

// Reads the parameters of an object, such as a fermion action, as XML text. kindTag is the element that names the kind
// of object, such as "FermAct". If path or kindTag is missing in the input, the run ends.
GroupXML_t readXMLGroup(XMLReader& xml, const std::string& path, const std::string& kindTag);

// Makes the group <tag><kindTag>kind</kindTag></tag>, the default for an input that has no such group. Its text exists
// on the primary process only, which alone parses and writes it.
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
