// The boundary conditions of gauge fields by name.
#pragma once

#include "boundcond.h"
#include "handle.h"
#include "objectfactory.h"

namespace Kestrel {
using GaugeBCFactory = Factory<GaugeBC<>>;

namespace GaugeTypeGaugeBCEnv {
bool registerAll();

// Makes the boundary condition that the group "GaugeBC" at a path describes. Without that group the run ends.
Handle<GaugeBC<>> reader(XMLReader& xml, const std::string& path);
} // namespace GaugeTypeGaugeBCEnv
} // namespace Kestrel
