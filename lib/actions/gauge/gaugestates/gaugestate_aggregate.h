// How gauge fields become gauge states, links with a boundary condition and smearing: the kinds that an input can name.
#pragma once

#include "io/xml_group_reader.h"
#include "objectfactory.h"
#include "state.h"

namespace Kestrel {
using CreateGaugeStateFactory = Factory<CreateGaugeState<>>;

namespace CreateGaugeStateEnv {
bool registerAll();

// Makes the object that turns gauge fields into gauge states: links with the boundary condition and smearing that the
// group "GaugeState" at the path describes. Without that group, "GaugeBC" there describes the boundary condition, and
// the links are not smeared.
Handle<CreateGaugeState<>> reader(XMLReader& xml, const std::string& path);

GroupXML_t nullXMLGroup(); // the group that names the periodic state

// Makes a gauge state from u: the links with the boundary condition and smearing that a group "GaugeState" describes.
Handle<GaugeState<>> createState(const GroupXML_t& gauge_state, const GaugeField& u);
} // namespace CreateGaugeStateEnv
} // namespace Kestrel
