// Fuzzing: a cheap extended quark, from the sites at one distance along the axes.
#pragma once

#include "kestrel.h"

namespace Kestrel {
// Sets psi(x) to the sum of chi(x + length mu) and chi(x - length mu), carried along the links to x, over all
// directions mu but j_decay. T is a fermion, staggered or not, a colour vector or a propagator. psi must not be chi.
// Collective.
template <class T> void fuzz_smear(const GaugeField& u, const T& chi, T& psi, int length, int j_decay);
} // namespace Kestrel
