// Gauge configurations in the Kentucky format: no header, one real field after another in double precision.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// u has Nd links a site. Any failure ends the run, but a file of another lattice with as many sites passes.
void readKYU(multi1d<LatticeColorMatrix>& u, const std::string& file);
void writeKYU(const multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
