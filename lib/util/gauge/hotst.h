// A gauge field of random links.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void HotSt(multi1d<LatticeColorMatrix>& u);
} // namespace Kestrel
