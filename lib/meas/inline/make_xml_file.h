// The name of a measurement's own XML file.
#pragma once

#include <string>

namespace Kestrel {
// Returns xml_file as it is, whatever the update number. An empty name ends the run.
std::string makeXMLFileName(std::string xml_file, unsigned long update_no);
} // namespace Kestrel
