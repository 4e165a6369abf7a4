// Objects made by the name of their kind: how an input file chooses actions, solvers, sources or measurements.
#pragma once

#include "functiontable.h"
#include "singleton.h"

#include <utility>

namespace Wren {
class XMLReader;
}

namespace Kestrel {
template <class Product, class... Arguments>
class ObjectFactory : FunctionTable<Product*(Arguments...), StringFactoryError>
{
public:
  using Creator = Product* (*)(Arguments...);

  // False, and nothing changes, if the name is taken.
  bool registerObject(const std::string& name, Creator create) { return this->add(name, create); }

  // A new object, which the caller owns. An unknown name lists the known ones and throws std::string.
  Product* createObject(const std::string& name, Arguments... arguments) const
  {
    return this->find(name)(std::forward<Arguments>(arguments)...);
  }
};

// The program's factory of a kind. Its creators read their parameters at a path in the input:
//   using LinkSmearingFactory = Factory<LinkSmearing>;
//   LinkSmearingFactory::Instance().registerObject(name, create);
//   Handle<LinkSmearing> smearing(LinkSmearingFactory::Instance().createObject(group.id, xml, group.path));
template <class Product, class... MoreArguments>
using Factory = SingletonHolder<ObjectFactory<Product, Wren::XMLReader&, const std::string&, MoreArguments...>>;
} // namespace Kestrel
