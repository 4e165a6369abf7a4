// Wilson loops of up to half the lattice's extents.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Writes Wilson loops of up to half the lattice's extents. The bits of kind choose planar loops in space (1), planar
// loops of space and j_decay (2), and loops of j_decay and a diagonal in space (4). Space means the largest set of
// directions with one extent, without j_decay and t_dir. Collective.
void wilslp(const GaugeField& u, int j_decay, int t_dir, int kind, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
