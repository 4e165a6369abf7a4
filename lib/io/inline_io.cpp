#include "io/inline_io.h"

namespace Kestrel {
void read(XMLReader& xml, const std::string& path, Handle<AbsInlineMeasurement>& measurement)
{
  std::string name;
  try {
    XMLReader entry(xml, path);
    read(entry, "./Name", name);
  } catch (const std::string& e) {
    WrenIO::cerr << "Caught Exception Reading XML: " << e << std::endl;
    Wren_abort(1);
  }
  measurement = Handle<AbsInlineMeasurement>(InlineMeasurementFactory::Instance().createObject(name, xml, path));
}
} // namespace Kestrel
