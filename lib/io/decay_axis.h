// The time axis of correlators runs along the decay direction of their source. Both come from files and index arrays,
// so everyone takes them through these functions, which throw std::string at a value that means nothing.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void checkDirection(const std::string& name, int dir);    // of any element that names one
int checkedDecayDir(int j_decay);                         // which is from 0 to 3
int entryAlong(const multi1d<int>& entries, int j_decay); // of a list with an entry for each direction
int sliceOnLattice(int t_source, int j_decay);            // the same slice of the periodic lattice, from 0 to Lt - 1
} // namespace Kestrel
