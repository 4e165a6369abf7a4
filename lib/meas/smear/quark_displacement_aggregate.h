// All quark displacements, and the group by which parameters choose one.
#pragma once

#include "io/xml_group_reader.h"
#include "meas/smear/quark_displacement.h"

namespace Kestrel {
namespace QuarkDisplacementEnv {
bool registerAll();
GroupXML_t nullXMLGroup(); // no displacement

// Reads the group "Displacement" from the parameters of a source or sink; without it there is no displacement. Version
// 1 of these parameters has a length and a direction instead.
GroupXML_t reader(XMLReader& param, int version);
} // namespace QuarkDisplacementEnv
} // namespace Kestrel
