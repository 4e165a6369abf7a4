// The norm of a quark field on each slice of the lattice, which measurements write about what they make.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// As one array "name" in a group, from slice 0 along dir. Collective.
void writeSliceNorms(XMLWriter& xml, const std::string& group, const std::string& name, const LatticePropagator& quark,
                     int dir);
} // namespace Kestrel
