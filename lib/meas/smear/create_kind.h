// The function that a factory keeps for a kind which is made from its parameters.
#pragma once

#include "io/record_forms.h"
#include "registration.h"

namespace Kestrel {
// For registerKind: Kind is a Product with a constructor from Params and the factory's further arguments.
template <class Product, class Kind, class Params, class... Arguments>
Product* createKind(XMLReader& xml, const std::string& path, Arguments... arguments)
{
  Params param;
  read(xml, path, param);
  return new Kind(param, arguments...);
}
} // namespace Kestrel
