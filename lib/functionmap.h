// Plain functions called by name, such as the readers and writers of stored objects.
#pragma once

#include "functiontable.h"
#include "singleton.h"

#include <utility>

namespace Kestrel {
// A table of functions that are called by name, all with the same signature. Disambiguator is an empty type: it keeps
// tables of equal signatures apart, as each table is a singleton.
template <class Disambiguator, class Signature> class FunctionMap;

template <class Disambiguator, class Result, class... Arguments>
class FunctionMap<Disambiguator, Result(Arguments...)> : FunctionTable<Result(Arguments...), StringFunctionMapError>
{
public:
  using Function = Result (*)(Arguments...);

  // Registers a function under a name. Returns false, and changes nothing, if the name is taken.
  bool registerFunction(const std::string& name, Function function) { return this->add(name, function); }

  // Calls the function of that name. If the name is unknown, prints the known ones and throws std::string.
  Result callFunction(const std::string& name, Arguments... arguments) const
  {
    return this->find(name)(std::forward<Arguments>(arguments)...);
  }
};
} // namespace Kestrel
