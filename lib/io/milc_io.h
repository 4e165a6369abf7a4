// The header of configurations in the MILC format.
#pragma once

#include "kestrel.h"

namespace Kestrel {
struct MILCGauge_t
{
  MILCGauge_t(); // with the extents of this lattice and the present time

  multi1d<int> nrow;
  std::string date;
};

void read(XMLReader& xml, const std::string& path, MILCGauge_t& header);
void write(XMLWriter& xml, const std::string& path, const MILCGauge_t& header);
} // namespace Kestrel
