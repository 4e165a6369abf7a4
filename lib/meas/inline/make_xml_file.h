// The name of a measurement's own XML file.
#pragma once

#include <string>

namespace Kestrel {
// Returns the name of a measurement's own output file: xml_file, whatever update_no is. An empty name ends the run.
std::string makeXMLFileName(std::string xml_file, unsigned long update_no);
} // namespace Kestrel
