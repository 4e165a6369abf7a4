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

// Makes a link smearing from an XML group, by the group's "LinkSmearingType".
using LinkSmearingFactory = Factory<LinkSmearing>;
} // namespace Kestrel
