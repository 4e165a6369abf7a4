// Checks of directions and time slices that were read from files, before they index anything. The time axis of a
// correlator is the decay direction j_decay of its source. A value out of range throws std::string.
#pragma once

#include "kestrel.h"

namespace Kestrel {
void checkDirection(const std::string& name, int dir);    // dir is from 0 to 3; name is what an error calls it
int checkedDecayDir(int j_decay);                         // j_decay itself, if it is from 0 to 3
int entryAlong(const multi1d<int>& entries, int j_decay); // entries[j_decay], for a list with an entry a direction
int sliceOnLattice(int t_source, int j_decay);            // t_source modulo the lattice's extent, never negative
} // namespace Kestrel
