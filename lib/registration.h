// How kinds join their factories: explicitly, from the main program, each once.
#pragma once

#include <initializer_list>
#include <set>
#include <string>

namespace Kestrel {
// Calls functions that register names, one after the other, but only once in a run: `registered`, a static variable of
// the caller, remembers it. Returns false if a function found its name taken.
inline bool registerOnce(bool& registered, std::initializer_list<bool (*)()> registrations)
{
  if (registered) return true;
  registered = true;
  bool success = true;
  for (const auto& registration : registrations) success &= registration();
  return success;
}

// Adds a kind of object to a factory, once: `name` is its name in input files, `create` the function that makes one.
template <class ObjectFactory, auto create> bool registerKind(const std::string& name)
{
  static std::set<std::string> registered; // one function may make several kinds
  return !registered.insert(name).second || ObjectFactory::Instance().registerObject(name, create);
}
} // namespace Kestrel
