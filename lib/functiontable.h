// Functions that are found by name: the common base of factories and function maps.
#pragma once

#include <map>
#include <set>
#include <string>

namespace Kestrel {
// Prints that a name is unknown, and a heading for the list of known ones.
void reportUnknownName(const std::string& name);
// Prints the name of a registered function.
void reportKnownName(const std::string& name);

// The names of all actions, solvers, measurements and other kinds that an input can ask for. The manual has to describe
// each of them.
std::set<std::string>& registeredNames();

// Makes the error text that an ObjectFactory throws for an unknown name.
struct StringFactoryError
{
  static std::string unknown(const std::string& name)
  {
    return "Factory error: unknown identifier: id = " + name + "\n";
  }
};
// Makes the error text that a FunctionMap throws for an unknown name.
struct StringFunctionMapError
{
  static std::string unknown(const std::string& name)
  {
    return "FunctionMap error: unknown identifier: id = " + name + "\n";
  }
};

template <class Function, class ErrorPolicy> class FunctionTable
{
protected:
  // Adds a function to the table. Returns false, and changes nothing, if the name is taken.
  bool add(const std::string& name, Function* function)
  {
    registeredNames().insert(name);
    return functions.emplace(name, function).second;
  }

  Function& find(const std::string& name) const
  {
    const auto found = functions.find(name);
    if (found != functions.end()) return *found->second;
    reportUnknownName(name);
    for (const auto& entry : functions) reportKnownName(entry.first);
    throw ErrorPolicy::unknown(name);
  }

private:
  std::map<std::string, Function*> functions;
};
} // namespace Kestrel
