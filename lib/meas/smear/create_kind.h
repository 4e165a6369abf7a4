// The function that a factory keeps for a kind which is made from its parameters.
#pragma once

#include "io/members.h"
#include "registration.h"

namespace Kestrel {
//   registerKind<LinkSmearingFactory, createKind<LinkSmearing, LinkSmear, Params>>(name)
template <class Product, class Kind, class Params> Product* createKind(XMLReader& xml, const std::string& path)
{
  Params param;
  read(xml, path, param);
  return new Kind(param);
}
} // namespace Kestrel
