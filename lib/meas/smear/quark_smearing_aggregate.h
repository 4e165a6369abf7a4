// All quark smearings.
#pragma once

#include "io/xml_group_reader.h"
#include "meas/smear/quark_smearing.h"

namespace Kestrel::QuarkSmearingEnv {
bool registerAll();
GroupXML_t nullXMLGroup(); // no smearing, as a group "SmearingParam"
} // namespace Kestrel::QuarkSmearingEnv
