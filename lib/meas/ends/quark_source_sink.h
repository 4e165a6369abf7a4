// Smearing of sources, and of the sink end of propagators.
#pragma once

#include "meas/smear/link_smearing_aggregate.h"

namespace Kestrel {
// Smears a quark field in place, as a source or as the sink end of a propagator. T is a propagator, a staggered
// propagator or a fermion. An object keeps its own copy of the gauge field, with the links smeared once.
template <class T> class QuarkSourceSink
{
public:
  virtual ~QuarkSourceSink() = default;
  virtual void operator()(T& quark) const = 0; // in place

  // Smears the links in place, in the way that an XML group "LinkSmearing" describes.
  virtual void create(GaugeField& u, const GroupXML_t& link_smearing) { smearLinks(u, link_smearing); }
};

// Makes the smearing of a source or sink from an XML group, by the group's "SourceType" or "SinkType".
template <class T> using QuarkSourceSinkFactory = Factory<QuarkSourceSink<T>, const GaugeField&>;
} // namespace Kestrel
