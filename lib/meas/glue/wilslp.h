// Wilson loops of up to half the lattice's extents.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Writes Wilson loops of up to half the lattice's extents. kind is the sum of 1 for loops in a plane of space, 2 for
// loops in a plane of j_decay and a direction of space, and 4 for loops along j_decay and a diagonal of space. Space is
// the largest set of directions with equal extents, without j_decay and t_dir. Collective.
void wilslp(const GaugeField& u, int j_decay, int t_dir, int kind, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
