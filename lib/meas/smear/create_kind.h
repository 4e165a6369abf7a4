// The function that a factory keeps for a kind which is made from its parameters.
#pragma once

#include "io/record_forms.h"
#include "registration.h"

namespace Kestrel {
// Reads Params from XML and makes a new Kind from them and the arguments. Factories for the base class Product call
// this function to make an object.
template <class Product, class Kind, class Params, class... Arguments>
Product* createKind(XMLReader& xml, const std::string& path, Arguments... arguments)
{
  Params param;
  read(xml, path, param);
  return new Kind(param, arguments...);
}

// Defines the function `create` that the factory of Product<T> holds for Kind<T>, in the namespace of that kind.
#define KESTREL_CREATOR(create, Product, Kind, T, ...)                                                                 \
  inline constexpr auto create = createKind<Product<T>, Kind<T>, Params __VA_OPT__(, ) __VA_ARGS__>

// Defines the functions that make a kind for every type of quark field.
#define KESTREL_QUARK_CREATORS(Product, Kind)                                                                          \
  KESTREL_CREATOR(createProp, Product, Kind, LatticePropagator);                                                       \
  KESTREL_CREATOR(createStagProp, Product, Kind, LatticeStaggeredPropagator);                                          \
  KESTREL_CREATOR(createFerm, Product, Kind, LatticeFermion);                                                          \
  KESTREL_CREATOR(createColorVec, Product, Kind, LatticeColorVector)
} // namespace Kestrel
