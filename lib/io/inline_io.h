// Makes a measurement from its entry in the input's list.
#pragma once

#include "abs_inline_measurement.h"
#include "handle.h"

namespace Kestrel {
// Makes the measurement that the input describes at path. Its "Name" says the kind; an unknown one throws std::string.
void read(XMLReader& xml, const std::string& path, Handle<AbsInlineMeasurement>& measurement);
} // namespace Kestrel
