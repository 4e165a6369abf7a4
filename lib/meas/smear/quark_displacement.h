// Displacement of quark fields: along the links, or by an operator.
#pragma once

#include "boundcond.h"
#include "objectfactory.h"
#include "plusminus.h"

namespace Kestrel {
template <class T> class QuarkDisplacement
{
public:
  virtual ~QuarkDisplacement() = default;
  virtual void operator()(T& quark, const GaugeField& u, PlusMinus isign) const = 0; // in place; MINUS is the reverse
};

// Makes a quark displacement from an XML group, by the group's "DisplacementType". T is the type of the quark field.
template <class T> using QuarkDisplacementFactory = Factory<QuarkDisplacement<T>>;
} // namespace Kestrel
