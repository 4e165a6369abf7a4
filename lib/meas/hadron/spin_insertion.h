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

// Makes a spin insertion from an XML group, by the group's "SpinInsertionType". T is a propagator or a fermion.
template <class T> using SpinInsertionFactory = Factory<SpinInsertion<T>>;
} // namespace Kestrel
