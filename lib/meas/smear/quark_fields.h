// The types of field that quarks come in, and how a kind joins the factories of several of them.
#pragma once

#include "meas/smear/create_kind.h"
#include "objectfactory.h"

namespace Kestrel {
// registration is a template on the type of field:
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

// Kind<T>, made from its Params, in the factories of Product<T> for all of these.
template <template <class> class Product, template <class> class Kind, class Params>
bool registerQuarkKind(const std::string& name)
{
  return registerForQuarks(
      [&name]<class T>() { return registerKind<Factory<Product<T>>, createKind<Product<T>, Kind<T>, Params>>(name); });
}
} // namespace Kestrel
