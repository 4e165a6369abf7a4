// Sources of one colour and spin on many sites. Every site of the field is written.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// 1 at that colour and spin on one slice across mu, 0 elsewhere.
void walfil(LatticeFermion& a, int slice, int mu, int color_index, int spin_index);

// The same on all sites.
void boxfil(LatticeFermion& a, int color_index, int spin_index);
} // namespace Kestrel
