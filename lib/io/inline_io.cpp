#include "io/inline_io.h"

namespace Kestrel {
void read(XMLReader& xml, const std::string& path, Handle<AbsInlineMeasurement>& measurement)
{
  std::string name;
  try {
    XMLReader entry(xml, path);
    read(entry, "./Name", name);
  } catch (const std::string& e) {
    WrenIO::cout << path << ": without a name" << std::endl;
    abortRun("Caught Exception Reading XML: " + e);
  }
  WrenIO::cout << path << ": " << name << std::endl; // the place of every mistake that ends the run from here on
  measurement = Handle<AbsInlineMeasurement>(InlineMeasurementFactory::Instance().createObject(name, xml, path));
}
} // namespace Kestrel
