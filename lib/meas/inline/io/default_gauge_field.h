// The field that the run starts from, as an object that measurements take from the store like any other.
#pragma once

#include "kestrel.h"

namespace Kestrel::InlineDefaultGaugeField {
std::string getId(); // "default_gauge_field"

// Each ends the run when it comes out of turn: set after set, get before set.
void set(GaugeField u, XMLBufferWriter& record);
void get(GaugeField& u, XMLBufferWriter& file, XMLBufferWriter& record);
void reset();
} // namespace Kestrel::InlineDefaultGaugeField
