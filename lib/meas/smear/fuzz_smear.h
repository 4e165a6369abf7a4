// Fuzzing: a cheap extended quark, from the sites at one distance along the axes.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// psi = the sum of chi carried length hops from both sides along every direction but j_decay. For fermions, staggered
// fermions, colour vectors and propagators; psi is another field than chi. Collective.
template <class T> void fuzz_smear(const GaugeField& u, const T& chi, T& psi, int length, int j_decay);
} // namespace Kestrel
