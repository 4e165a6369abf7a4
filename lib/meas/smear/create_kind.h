// The function that a factory keeps for a kind which is made from its parameters.
#pragma once

#include "io/members.h"
#include "registration.h"

namespace Kestrel {
// For registerKind: Kind is a Product with a constructor from Params.
template <class Product, class Kind, class Params> Product* createKind(XMLReader& xml, const std::string& path)
{
  Params param;
  read(xml, path, param);
  return new Kind(param);
}
} // namespace Kestrel
