// Wilson loops of up to half the lattice's extents.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Writes Wilson loops with sides of up to half the lattice. kind is the sum of 1 for loops in space alone, 2 for those
// along time and one direction of space, and 4 for those along time and a diagonal of space. Time is j_decay. Space is
// the largest set of directions with equal extents, other than j_decay and t_dir. Collective.
void wilslp(const GaugeField& u, int j_decay, int t_dir, int kind, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
