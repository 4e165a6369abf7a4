// Whether a gauge field lies in SU(3), or holds numbers at all.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Ends the run if a link is further than 1e-5 from SU(3). Collective.
void unitarityCheck(const multi1d<LatticeColorMatrix>& u);

// Throws std::string if the links have overflowed in a smearing, which the message names. Collective.
void requireFiniteLinks(const GaugeField& u, const std::string& smearing);

// Ends the run if a link from a file is infinite or no number; the message names the file. Collective.
void requireFiniteFile(const GaugeField& u, const std::string& file);
} // namespace Kestrel
