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
} // namespace CreateGaugeStateEnv
} // namespace Kestrel
