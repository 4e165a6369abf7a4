// Gauge configurations in the Kentucky format: double precision without a header. Each real number of a link is a
// lattice field of its own.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Reads a gauge field into u, which has Nd links a site. A failure ends the run, but a file from another lattice with
// as many sites is read without notice.
void readKYU(multi1d<LatticeColorMatrix>& u, const std::string& file);
void writeKYU(const multi1d<LatticeColorMatrix>& u, const std::string& file);
} // namespace Kestrel
