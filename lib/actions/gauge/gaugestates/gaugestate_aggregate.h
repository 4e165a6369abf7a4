// The creators of gauge states by name.
#pragma once

#include "io/xml_group_reader.h"
#include "objectfactory.h"
#include "state.h"

namespace Kestrel {
using CreateGaugeStateFactory = Factory<CreateGaugeState<>>;

namespace CreateGaugeStateEnv {
bool registerAll();

// Makes the creator of gauge states that the group "GaugeState" at a path names. Without that group, states are the
// links with the boundary condition that "GaugeBC" there describes.
Handle<CreateGaugeState<>> reader(XMLReader& xml, const std::string& path);

GroupXML_t nullXMLGroup(); // the group that names the periodic state

// Makes a gauge state from u: the links with the boundary condition and smearing that a group "GaugeState" describes.
Handle<GaugeState<>> createState(const GroupXML_t& gauge_state, const GaugeField& u);
} // namespace CreateGaugeStateEnv
} // namespace Kestrel
