// A gauge field whose links are small random changes of one and the same matrix.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void weakField(GaugeField& u);
} // namespace Kestrel
