/*
 * Copies an XML element out as text of its own. The fallback is a well-formed element, so that
 * createState can still parse it and find "/StateInfo".
 */
#include "io/state_info_io.h"

namespace Kestrel {
std::string readStateInfo(XMLReader& xml, const std::string& path)
{
  if (xml.count(path) == 1) return elementText(xml, path);
  XMLBufferWriter empty;
  push(empty, "StateInfo");
  pop(empty);
  return empty.printCurrentContext();
}

std::string elementText(XMLReader& xml, const std::string& path)
{
  std::ostringstream text;
  XMLReader(xml, path).print(text);
  return text.str();
}
} // namespace Kestrel
