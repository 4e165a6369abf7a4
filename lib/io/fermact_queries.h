// What the parameters of a fermion action say about its quark, without making the action.
#pragma once

#include "io/xml_group_reader.h"

namespace Kestrel {
// Reads the quark mass from the parameters of a fermion action, which may give kappa instead. If they have neither,
// throws std::string.
Real getMass(const GroupXML_t& fermact);
// The boundary factors of the fermions, one for each direction, from the parameters of an action. If there are none,
// throws std::string.
multi1d<int> getFermActBoundary(const GroupXML_t& fermact);
} // namespace Kestrel
