/*
 * Holds the parts of the enum conversion that do not depend on the enum type: moving keywords to
 * and from XML, and the messages that end the run when a lookup fails. The templates readEnum and
 * writeEnum call these and pass on the map of allowed keywords. A clash during registration goes
 * through abortDuplicate instead.
 */
#include "io/enum_io/enum_type_map.h"

#include <iostream>

namespace Kestrel::Internal {
// Runs before message passing has started, hence the process's own stream.
void abortDuplicate(const char* direction, int value, const std::string& keyword)
{
  std::cerr << direction << " Insertion Failure. Enum=" << value << " String=" << keyword << std::endl
            << "Most Likely pair already inserted. Check relevant files for duplicates" << std::endl;
  Skua_abort(1);
}

// Entries come out in ascending order of value, since the map is keyed by it: for QuarkSpinType
// FULL, UPPER, LOWER.
static void listAllowed(const std::string& type, const std::map<int, std::string>& allowed)
{
  WrenIO::cout << "Allowed enum " << type << " string-value pairs are: " << std::endl;
  WrenIO::cout << "==================== " << std::endl;
  for (const auto& [value, keyword] : allowed)
    WrenIO::cout << "  String: " << keyword << ", Int value of enum: " << value << std::endl;
}

void abortNoValue(const std::string& type, const std::string& keyword, const std::string& path,
                  const std::map<int, std::string>& allowed)
{
  WrenIO::cerr << "No enum " << type << " registered for string " << keyword << " while parsing XML Query " << path
               << std::endl;
  listAllowed(type, allowed);
  Wren_abort(1);
}

void abortNoKeyword(const std::string& type, int value, const std::map<int, std::string>& allowed)
{
  WrenIO::cerr << "No string found for enum " << type << " with value " << value << " while attempting to write XML "
               << std::endl;
  listAllowed(type, allowed);
  Wren_abort(1);
}

// Fetches the text alone; readEnum looks it up afterwards, so a missing element and an unknown
// keyword end the run with different messages.
std::string readKeyword(XMLReader& xml, const std::string& path)
{
  std::string keyword;
  try {
    read(xml, path, keyword);
  } catch (const std::string& e) {
    abortRun("Caught Exception parsing XML: ", e);
  }
  return keyword;
}

void writeKeyword(XMLWriter& xml, const std::string& path, const std::string& keyword)
{
  try {
    write(xml, path, keyword);
  } catch (const std::string& e) {
    abortRun("Caught Exception writing XML: ", e);
  }
}
} // namespace Kestrel::Internal
