// The gauge field that a run starts from.
#pragma once

#include "io/cfgtype_io.h"

namespace Kestrel {
// Reads u from a file or makes it, as cfg says. gauge_file_xml is opened on what the file says about itself, gauge_xml
// on how the field was made. Either stays closed where the format of the file has no such document.
void gaugeStartup(XMLReader& gauge_file_xml, XMLReader& gauge_xml, GaugeField& u, const Cfg_t& cfg);
} // namespace Kestrel
