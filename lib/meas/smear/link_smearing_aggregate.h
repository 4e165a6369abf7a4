// All link smearings, and the group by which parameters choose one.
#pragma once

#include "io/xml_group_reader.h"
#include "meas/smear/link_smearing.h"

namespace Kestrel {
namespace LinkSmearingEnv {
bool registerAll();
GroupXML_t nullXMLGroup();           // no smearing
GroupXML_t reader(XMLReader& param); // the group "LinkSmearing" among other parameters, else no smearing
} // namespace LinkSmearingEnv

// Smears the links in place, in the way that an XML group "LinkSmearing" describes.
void smearLinks(GaugeField& u, const GroupXML_t& link_smearing);
} // namespace Kestrel
