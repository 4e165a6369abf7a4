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

template <class Function> class FunctionTable
{
protected:
  // The first function of a name stays; another one is refused.
  bool add(const std::string& name, Function* function)
  {
    registeredNames().insert(name);
    return functions.emplace(name, function).second;
  }

  Function& find(const std::string& name, const char* owner) const
  {
    const auto found = functions.find(name);
    if (found != functions.end()) return *found->second;
    reportUnknownName(name);
    for (const auto& entry : functions) reportKnownName(entry.first);
    throw owner + (" error: unknown identifier: id = " + name + "\n");
  }

private:
  std::map<std::string, Function*> functions;
};
} // namespace Kestrel
