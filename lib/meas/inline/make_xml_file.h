// The name of a measurement's own XML file.
#pragma once

#include <string>

namespace Kestrel {
// Returns xml_file, the name of a measurement's own output file, unchanged. An empty name ends the run.
std::string makeXMLFileName(std::string xml_file, unsigned long update_no);
} // namespace Kestrel
