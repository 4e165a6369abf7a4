// The types of field that quarks come in, and how a kind joins the factories of several of them.
#pragma once

#include "kestrel.h"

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
} // namespace Kestrel
