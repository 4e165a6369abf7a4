// Registers kinds of smearing and displacement for several types of quark field at once.
#pragma once

#include "meas/smear/create_kind.h"
#include "objectfactory.h"

namespace Kestrel {
// Calls registration for each type of field T and returns whether every call succeeded. For example:
//   registerFor<LatticePropagator, LatticeFermion>(
//       []<class T>() { return registerKind<QuarkSmearingFactory<T>, create<T>>(name); });
template <class... T, class Registration> bool registerFor(Registration registration)
{
  bool success = true;
  ((success &= registration.template operator()<T>()), ...);
  return success;
}

template <class Registration> bool registerForQuarks(Registration registration)
{
  return registerFor<LatticePropagator, LatticeStaggeredPropagator, LatticeFermion, LatticeColorVector>(registration);
}

// Makes a quark smearing or displacement known to the input under a name, for every type of quark field. Takes its base
// class, the class itself and its parameters, for example <QuarkSmearing, QuarkSmear, Params>.
template <template <class> class Product, template <class> class Kind, class Params>
bool registerQuarkKind(const std::string& name)
{
  return registerForQuarks(
      [&name]<class T>() { return registerKind<Factory<Product<T>>, createKind<Product<T>, Kind<T>, Params>>(name); });
}
} // namespace Kestrel
