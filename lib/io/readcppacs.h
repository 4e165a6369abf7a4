// Reads gauge configurations in the CP-PACS format, of either byte order.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct CPPACSGauge_t // stays empty: nothing of a file's header is kept
{
  multi1d<int> nrow;
  std::string date;
};

// Reads a gauge field from a CP-PACS file into u, which has Nd links a site. A failure ends the run.
void readCPPACS(CPPACSGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);

// Reads a gauge field from a CP-PACS file into u. Leaves xml as it is.
void readCPPACS(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
