// Wilson loops of up to half the lattice's extents.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Writes Wilson loops with sides of up to half the lattice. kind is 1 for loops in space, 2 for loops in time and along
// an axis of space, 4 for loops in time and along a diagonal of space, or a sum such as 3 for several. Time is j_decay.
// Space is the largest set of directions with equal extents, without j_decay and t_dir. Collective.
void wilslp(const GaugeField& u, int j_decay, int t_dir, int kind, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
