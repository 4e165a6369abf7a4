// The name of a measurement's own XML file.
#pragma once

#include <string>

namespace Kestrel {
// The given name; the update number leaves no trace in it. An empty name ends the run.
std::string makeXMLFileName(std::string xml_file, unsigned long update_no);
} // namespace Kestrel
