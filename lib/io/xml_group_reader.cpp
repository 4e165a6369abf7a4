/*
 * Packs a group of parameters as XML text together with its kind, either copied from the input or
 * built from the name of a kind alone.
 */
#include "io/xml_group_reader.h"

namespace Kestrel {
GroupXML_t readXMLGroup(XMLReader& xml, const std::string& path, const std::string& kindTag)
{
  GroupXML_t group;
  try {
    XMLReader element(xml, path);
    std::ostringstream text;
    element.print(text);
    read(element, kindTag, group.id);
    group.xml = text.str();
    // In the copied text the element is the root, so a path of Source becomes /Source.
    group.path = "/" + path;
  } catch (const std::string& e) {
    abortRun("readXMLGroup: caught exception reading XML: ", e);
  }
  return group;
}

GroupXML_t groupOfKind(const std::string& tag, const std::string& kindTag, const std::string& kind)
{
  XMLBufferWriter xml;
  push(xml, tag);
  write(xml, kindTag, kind);
  pop(xml);
  return {xml.printCurrentContext(), kind, tag};
}
} // namespace Kestrel
