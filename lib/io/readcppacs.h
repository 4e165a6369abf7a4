// Reads gauge configurations in the CP-PACS format, of either byte order.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct CPPACSGauge_t // the format has nothing that is carried along
{
  multi1d<int> nrow;
  std::string date;
};

// u has Nd links a site; links beyond these become zero. Any failure ends the run.
void readCPPACS(CPPACSGauge_t& header, multi1d<LatticeColorMatrix>& u, const std::string& file);

// The reader stays as it is.
void readCPPACS(XMLReader& xml, multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
