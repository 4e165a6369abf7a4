#include "meas/inline/make_xml_file.h"

#include "io/run_files.h"

#include <filesystem>

namespace Kestrel {
std::string makeXMLFileName(std::string xml_file, unsigned long)
{
  if (xml_file.empty()) {
    WrenIO::cerr << "makeXMLFileName: empty xml file" << std::endl;
    Wren_abort(1);
  }
  return xml_file;
}

// By any of its names: the output is open, so it exists.
void requireOtherThanOutput(const std::string& element, const std::string& file)
{
  std::error_code absent;
  bool same = Layout::primaryNode() && std::filesystem::equivalent(file, getXMLOutputFileName(), absent);
  Internal::broadcast(same);
  if (same) throw element + " " + file + " is the run's output file";
}
} // namespace Kestrel
