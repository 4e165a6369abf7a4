// Reads gauge configurations in the Smew format.
#pragma once

#include "io/smew_io.h"

namespace Kestrel {
// Versions 1 to 7; what the file's version does not hold stays in the header as it is. Any failure ends the run.
void readSmew(SmewGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);

// The reader is opened on the header, as the group "smew".
void readSmew(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
