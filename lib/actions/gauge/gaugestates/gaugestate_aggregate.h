// The creators of gauge states by name.
#pragma once

#include "io/xml_group_reader.h"
#include "objectfactory.h"
#include "state.h"

namespace Kestrel {
using CreateGaugeStateFactory = Factory<CreateGaugeState<>>;

namespace CreateGaugeStateEnv {
bool registerAll();

// What the group "GaugeState" at a path names, or without that group the simple state with the "GaugeBC" there.
Handle<CreateGaugeState<>> reader(XMLReader& xml, const std::string& path);

GroupXML_t nullXMLGroup(); // the periodic state

// The state of a gauge field that the group "GaugeState" of a measurement names.
Handle<GaugeState<>> createState(const GroupXML_t& gauge_state, const GaugeField& u);
} // namespace CreateGaugeStateEnv
} // namespace Kestrel
