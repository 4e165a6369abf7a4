// Whether a gauge field lies in SU(3), or holds numbers at all.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// A link further than 1e-5 from SU(3) ends the run. Collective.
void unitarityCheck(const multi1d<LatticeColorMatrix>& u);

// For links that need not be unitary: throws std::string where a smearing has overflowed. Collective.
void requireFiniteLinks(const GaugeField& u, const std::string& smearing);

// For links from a file, whatever their size: one that is not finite ends the run, with the file's name. Collective.
void requireFiniteFile(const GaugeField& u, const std::string& file);
} // namespace Kestrel
