// The gauge field that a run starts from.
#pragma once

#include "io/cfgtype_io.h"

namespace Kestrel {
// Read from a file or made here, as cfg says. Two documents come with it: what the file says about itself, and how the
// field was made.
void gaugeStartup(XMLReader& gauge_file_xml, XMLReader& gauge_xml, GaugeField& u, const Cfg_t& cfg);
} // namespace Kestrel
