// The Dirac structure at one end of a correlator, chosen by name.
#pragma once

#include "objectfactory.h"

namespace Kestrel {
template <class T> class SpinInsertion
{
public:
  virtual ~SpinInsertion() = default;
  virtual T operator()(const T& quark) const = 0;
};

// Keyed by the "SpinInsertionType" of a group, for propagators and for fermions.
template <class T> using SpinInsertionFactory = Factory<SpinInsertion<T>>;
} // namespace Kestrel
