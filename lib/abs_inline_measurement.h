// A measurement: one entry of the input's list, run once in the order of the list.
#pragma once

#include "kestrel.h"
#include "objectfactory.h"

namespace Kestrel {
class AbsInlineMeasurement
{
public:
  virtual ~AbsInlineMeasurement() = default;
  virtual unsigned long getFrequency() const = 0;

  // Runs the measurement and writes its results to xml_out.
  virtual void operator()(unsigned long update_no, XMLWriter& xml_out) = 0;
};

using InlineMeasurementFactory = Factory<AbsInlineMeasurement>;
} // namespace Kestrel
