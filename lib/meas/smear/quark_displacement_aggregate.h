// All quark displacements, and the group by which parameters choose one.
#pragma once

#include "io/xml_group_reader.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel {
namespace QuarkDisplacementEnv {
bool registerAll();
GroupXML_t nullXMLGroup(); // no displacement

// The group "Displacement" among the parameters of a source or sink, else no displacement. Version 1 of these has the
// length and direction of a simple one instead.
GroupXML_t reader(XMLReader& param, int version);
} // namespace QuarkDisplacementEnv
} // namespace Kestrel
