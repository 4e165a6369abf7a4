// A gauge field of random links.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void HotSt(GaugeField& u);
} // namespace Kestrel
