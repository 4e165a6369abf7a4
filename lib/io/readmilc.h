// Reads gauge configurations in the MILC format, of either byte order.
#pragma once

#include "io/milc_io.h"

namespace Kestrel {
// u has Nd links a site. The checksums of the file are printed, not compared. Any failure ends the run.
void readMILC(MILCGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);

// The reader is opened on the header, as the group "MILC".
void readMILC(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
