// Wilson loops of up to half the lattice's extents.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Writes Wilson loops of up to half the lattice's extents. kind adds up what is wanted: 1 for planar loops in space, 2
// for planar loops of space and j_decay, 4 for loops of j_decay and a path off the axes of space. Space is the largest
// set of directions with equal extents, without j_decay and t_dir. Collective.
void wilslp(const GaugeField& u, int j_decay, int t_dir, int kind, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
