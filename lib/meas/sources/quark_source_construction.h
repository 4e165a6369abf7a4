// Quark sources made from the gauge field.
#pragma once

#include "boundcond.h"
#include "objectfactory.h"

namespace Kestrel {
// T is a propagator, a staggered propagator or a fermion.
template <class T> class QuarkSourceConstruction
{
public:
  virtual ~QuarkSourceConstruction() = default;
  virtual T operator()(const GaugeField& u) const = 0;
};

// Keyed by the "SourceType" of a group, for each type of field.
template <class T> using QuarkSourceConstructionFactory = Factory<QuarkSourceConstruction<T>>;
} // namespace Kestrel
