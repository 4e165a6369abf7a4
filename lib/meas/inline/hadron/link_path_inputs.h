// What the measurements along paths of links share.
#pragma once

#include "io/members.h"

namespace Kestrel {
// Reads or writes "links_max", the most links that a path may have, from 0 to 65535.
void linksMaxMember(Members& m, int& links_max);

// Reads or writes the group "FermState". Without it the fermions are periodic.
void fermStateMember(Members& m, GroupXML_t& cfs);

// Prints two lines on the console: the title and the extents of the lattice.
void printTitleAndVolume(const char* title);

// Returns the gauge field u as the fermions see it: in the fermion state that the XML group cfs describes, with its
// boundary conditions. A failure ends the run with the name of the measurement.
GaugeField linksOfState(const std::string& measurement, const GroupXML_t& cfs, const GaugeField& u);
} // namespace Kestrel
