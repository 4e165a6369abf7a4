// The correlators of the pseudoscalar density and the axial current with a boundary of the Schroedinger functional.
#pragma once

#include "util/ft/sftmom.h"

namespace Kestrel {
// By slice along the decay direction j, for the first momentum: the sums of tr[H^+ H] and of -tr[H^+ gamma_j H].
// Collective.
void SFcurcor(const LatticePropagator& H, multi1d<Real>& fP, multi1d<Real>& fA, const SftMom& phases);
} // namespace Kestrel
