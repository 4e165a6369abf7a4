// Functions by name: what factories and function maps have in common.
#pragma once

#include <map>
#include <set>
#include <string>

namespace Kestrel {
// Both on the console of the primary node: that a name is unknown, and the names that are known.
void reportUnknownName(const std::string& name);
void reportKnownName(const std::string& name);

// Of all tables together: what an input can name, and the manual has to.
std::set<std::string>& registeredNames();

// What is thrown for a name that is unknown.
struct StringFactoryError
{
  static std::string unknown(const std::string& name)
  {
    return "Factory error: unknown identifier: id = " + name + "\n";
  }
};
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
  // The first function of a name stays; another one is refused.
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
