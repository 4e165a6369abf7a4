// The correlators of the pseudoscalar density and the axial current with a boundary of the Schroedinger functional.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// Correlates the pseudoscalar density (fP) and the axial current (fA) with the boundary where the propagator H starts:
// the sums of tr[H^+ H] and -tr[H^+ gamma_j H] over each slice of the decay direction j, for the first momentum.
// Collective.
void SFcurcor(const LatticePropagator& H, multi1d<Real>& fP, multi1d<Real>& fA, const SftMom& phases);
} // namespace Kestrel
