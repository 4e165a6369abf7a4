// The field that the run starts from, as an object that measurements take from the store like any other.
#pragma once

#include "kestrel.h"

namespace Kestrel::InlineDefaultGaugeField {
std::string getId(); // "default_gauge_field"

// Stores the field, and the record of how it was made. A second call without a reset between ends the run.
void set(GaugeField u, XMLBufferWriter& record);

// Copies the run's first gauge field and its XML. Without one, the run ends.
void get(GaugeField& u, XMLBufferWriter& file, XMLBufferWriter& record);

void reset();
} // namespace Kestrel::InlineDefaultGaugeField
