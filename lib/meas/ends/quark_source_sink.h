// Smearing of sources, and of the sink end of propagators.
#pragma once

#include "meas/smear/link_smearing_aggregate.h"

namespace Kestrel {
// T is a propagator, a staggered propagator or a fermion. A kind keeps its own copy of the gauge field that it is made
// for, with the links smeared once.
template <class T> class QuarkSourceSink
{
public:
  virtual ~QuarkSourceSink() = default;
  virtual void operator()(T& quark) const = 0; // in place

  // Smears the links in place as a group "LinkSmearing" says.
  virtual void create(GaugeField& u, const GroupXML_t& link_smearing) { smearLinks(u, link_smearing); }
};

// Keyed by the "SourceType" or "SinkType" of a group, for each type of field.
template <class T> using QuarkSourceSinkFactory = Factory<QuarkSourceSink<T>, const GaugeField&>;
} // namespace Kestrel
