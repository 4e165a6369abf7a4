#include "io/inline_io.h"

namespace Kestrel {
void read(XMLReader& xml, const std::string& path, Handle<AbsInlineMeasurement>& measurement)
{
  WrenIO::cout << path << ": " << std::flush; // the place of every mistake that ends the run from here on
  std::string name;
  try {
    XMLReader entry(xml, path);
    read(entry, "./Name", name);
  } catch (const std::string& e) {
    abortRun("Caught Exception Reading XML: " + e);
  }
  WrenIO::cout << name << std::endl;
  measurement = Handle<AbsInlineMeasurement>(InlineMeasurementFactory::Instance().createObject(name, xml, path));
}
} // namespace Kestrel
