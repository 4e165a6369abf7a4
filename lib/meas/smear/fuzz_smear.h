// Fuzzing: a cheap extended quark, from the sites at one distance along the axes.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Sets psi to the sum of chi carried length hops along the links, from both sides in every direction but j_decay. T is
// a fermion, a staggered fermion, a colour vector or a propagator; psi is another field than chi. Collective.
template <class T> void fuzz_smear(const GaugeField& u, const T& chi, T& psi, int length, int j_decay);
} // namespace Kestrel
