// The name of a measurement's own XML file, and what no file of a measurement may be.
#pragma once

#include <string>

namespace Kestrel {
// The given name; the update number leaves no trace in it. An empty name ends the run.
std::string makeXMLFileName(std::string xml_file, unsigned long update_no);

// Throws std::string if an element of the input names the run's output file: two writers would garble it. Collective.
void requireOtherThanOutput(const std::string& element, const std::string& file);
} // namespace Kestrel
