// What the measurements along paths of links share.
#pragma once

#include "io/members.h"

namespace Kestrel {
// "links_max", from 0 to 65535.
void linksMaxMember(Members& m, int& links_max);

// "FermState", periodic where the input has none.
void fermStateMember(Members& m, GroupXML_t& cfs);

// Two lines on the console: the title and the extents of the lattice.
void printTitleAndVolume(const char* title);

// The links as the fermion state of a group sees them. A failure ends the run with the name of the measurement.
GaugeField linksOfState(const std::string& measurement, const GroupXML_t& cfs, const GaugeField& u);
} // namespace Kestrel
