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

  // Adds a kind of object: its name in input files, and the function that makes one. Returns false, and changes
  // nothing, if the name is taken.
  bool registerObject(const std::string& name, Creator create) { return this->add(name, create); }

  // Makes an object of the kind called `name`; the caller owns it. If the name is unknown, prints the known ones and
  // throws std::string.
  Product* createObject(const std::string& name, Arguments... arguments) const
  {
    return this->find(name)(std::forward<Arguments>(arguments)...);
  }
};

// The program's one factory for the classes derived from Product, such as all link smearings. Each object reads its
// parameters from an XML document, at a path.
template <class Product, class... MoreArguments>
using Factory = SingletonHolder<ObjectFactory<Product, Wren::XMLReader&, const std::string&, MoreArguments...>>;
} // namespace Kestrel
