/*
 * Ends the run on an empty output file name and returns any other as it is; the update number
 * plays no part.
 */
#include "meas/inline/make_xml_file.h"

#include "kestrel.h"

namespace Kestrel {
std::string makeXMLFileName(std::string xml_file, unsigned long)
{
  if (xml_file.empty()) abortRun("makeXMLFileName: empty xml file");
  return xml_file;
}
} // namespace Kestrel
