// Wilson loops of up to half the lattice's extents.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// The bits of kind ask for planar loops in space (1), planar loops of space and j_decay (2), and loops of j_decay and a
// diagonal (4). Space is the most directions of one extent that are neither j_decay nor t_dir. Collective.
void wilslp(const GaugeField& u, int j_decay, int t_dir, int kind, XMLWriter& xml, const std::string& xml_group);
} // namespace Kestrel
