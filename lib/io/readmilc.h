// Reads gauge configurations in the MILC format, of either byte order.
#pragma once

#include "io/milc_io.h"

namespace Kestrel {
// Reads the file into u, which has Nd fields. Its checksums are printed, not compared. Any failure ends the run.
void readMILC(MILCGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);

// Reads a gauge field from a MILC file, and its header "MILC" into xml.
void readMILC(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
