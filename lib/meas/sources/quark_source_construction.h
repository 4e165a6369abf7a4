// Quark sources made from the gauge field.
#pragma once

#include "boundcond.h"
#include "objectfactory.h"

namespace Kestrel {
// Makes a quark source from the gauge field. T is a propagator, a staggered propagator or a fermion.
template <class T> class QuarkSourceConstruction
{
public:
  virtual ~QuarkSourceConstruction() = default;
  virtual T operator()(const GaugeField& u) const = 0;
};

// Chooses how a quark source is made, by the "SourceType" of its XML group. T is the type of the source.
template <class T> using QuarkSourceConstructionFactory = Factory<QuarkSourceConstruction<T>>;
} // namespace Kestrel
