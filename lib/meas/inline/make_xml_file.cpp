#include "meas/inline/make_xml_file.h"

#include "kestrel.h"

namespace Kestrel {
std::string makeXMLFileName(std::string xml_file, unsigned long)
{
  if (xml_file.empty()) {
    WrenIO::cerr << "makeXMLFileName: empty xml file" << std::endl;
    Wren_abort(1);
  }
  return xml_file;
}
} // namespace Kestrel
