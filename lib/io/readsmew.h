// Reads gauge configurations in the Smew format.
#pragma once

#include "io/smew_io.h"

namespace Kestrel {
// Reads a gauge field and its header from a Smew file of version 1 to 7. Parameters that an older version lacks keep
// their values in `header`, but BetaMD, KappaMD and FermTypeP become what that version implies. A failure ends the run.
void readSmew(SmewGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);

// Reads a gauge field from a file in the Smew format. xml then holds the file's header, as an element "smew".
void readSmew(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
