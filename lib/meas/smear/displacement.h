// Quark fields carried along the links.
#pragma once

#include "boundcond.h"

namespace Kestrel {
// Carries the quark field chi along the links by length hops in direction dir, backward for a negative length: chi(x)
// becomes U(x) ... chi(x + length dir). T is a fermion, a propagator, the staggered kind of either, or a colour vector.
// A dir that is no direction throws std::string.
template <class T> void displacement(const GaugeField& u, T& chi, int length, int dir);
} // namespace Kestrel
