// Reads gauge configurations in the CP-PACS format, of either byte order.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct CPPACSGauge_t // stays empty: nothing of a file's header is kept
{
  multi1d<int> nrow;
  std::string date;
};

// Reads the file into the first Nd fields of u and sets the others to zero. Any failure ends the run.
void readCPPACS(CPPACSGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);

// Reads the file into u; the format has nothing for xml, which stays as it is.
void readCPPACS(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
