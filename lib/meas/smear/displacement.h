// Quark fields carried along the links.
#pragma once

#include "boundcond.h"

namespace Kestrel {
// length hops along dir, backward for a negative length: chi(x) becomes U(x) ... chi(x + length dir). For staggered
// fermions and propagators, fermions, propagators and colour vectors. A dir that is no direction throws std::string.
template <class T> void displacement(const GaugeField& u, T& chi, int length, int dir);
} // namespace Kestrel
