// Writes the XML element "ProgramInfo" at the head of every output: which program made it, when, and on what lattice.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void proginfo(XMLWriter& xml);
} // namespace Kestrel
