/*
 * Prints the messages of a failed name lookup, and owns the one set of names that the function
 * tables in the program add to.
 */
#include "functiontable.h"

#include "kestrel.h"

namespace Kestrel {
void reportUnknownName(const std::string& name)
{
  WrenIO::cerr << "Couldnt find key " << name << " in the map: " << std::endl;
  WrenIO::cerr << "Available Keys are : " << std::endl;
}

void reportKnownName(const std::string& name) { WrenIO::cerr << name << std::endl; }

std::set<std::string>& registeredNames()
{
  // Created on the first call, so tables that are filled during static initialisation can already
  // use it.
  static std::set<std::string> names;
  return names;
}
} // namespace Kestrel
