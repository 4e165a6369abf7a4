// Sources of one colour and spin on many sites. Every site of the field is written.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Fills a with a wall source: 1 at the given colour and spin on one slice across mu, 0 elsewhere.
void walfil(LatticeFermion& a, int slice, int mu, int color_index, int spin_index);

// Fills a with 1 at the given colour and spin on every site, and 0 at the others.
void boxfil(LatticeFermion& a, int color_index, int spin_index);
} // namespace Kestrel
