// Smearing of sources, and of the sink end of propagators.
#pragma once

#include "boundcond.h"
#include "objectfactory.h"

namespace Kestrel {
// T is a propagator, a staggered propagator or a fermion. A kind keeps its own copy of the gauge field that it is made
// for, with the links smeared once.
template <class T> class QuarkSourceSink
{
public:
  virtual ~QuarkSourceSink() = default;
  virtual void operator()(T& quark) const = 0; // in place
};

// Keyed by the "SourceType" or "SinkType" of a group, for each type of field.
template <class T> using QuarkSourceSinkFactory = Factory<QuarkSourceSink<T>, const GaugeField&>;
} // namespace Kestrel
