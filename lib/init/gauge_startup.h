// The gauge field that a run starts from.
#pragma once

#include "io/cfgtype_io.h"

namespace Kestrel {
// Reads the gauge field from a file or makes it, as cfg says. Opens gauge_file_xml on what the file says about itself,
// and gauge_xml on how the field was made. A reader stays closed if the file's format has no such document.
void gaugeStartup(XMLReader& gauge_file_xml, XMLReader& gauge_xml, GaugeField& u, const Cfg_t& cfg);
} // namespace Kestrel
