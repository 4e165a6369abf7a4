// What the group of a fermion action says of its quark, without making the action.
#pragma once

#include "io/xml_group_reader.h"

namespace Kestrel {
// A group without the answer throws std::string, after a message.
Real getMass(const GroupXML_t& fermact);
multi1d<int> getFermActBoundary(const GroupXML_t& fermact); // as listed there; 1 in all directions for periodic kinds
} // namespace Kestrel
