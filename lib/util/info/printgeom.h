// Writes the XML element "Setgeom": the lattice and how it is divided among the nodes.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void printgeom(XMLWriter& xml);
} // namespace Kestrel
