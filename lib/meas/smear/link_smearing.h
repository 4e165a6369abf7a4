// Smearing of gauge fields.
#pragma once

#include "boundcond.h"
#include "objectfactory.h"

namespace Kestrel {
class LinkSmearing
{
public:
  virtual ~LinkSmearing() = default;
  virtual void operator()(GaugeField& u) const = 0; // in place
};

// Keyed by the "LinkSmearingType" of a group.
using LinkSmearingFactory = Factory<LinkSmearing>;
} // namespace Kestrel
