// Gauge-covariant smearing of quark fields: propagators, staggered propagators, fermions and colour vectors.
#pragma once

#include "boundcond.h"
#include "objectfactory.h"

namespace Kestrel {
template <class T> class QuarkSmearing
{
public:
  virtual ~QuarkSmearing() = default;
  virtual void operator()(T& quark, const GaugeField& u) const = 0; // in place
};

// Makes a quark smearing from an XML group, by the group's "wvf_kind". T is the type of the quark field.
template <class T> using QuarkSmearingFactory = Factory<QuarkSmearing<T>>;
} // namespace Kestrel
