// All actions on fields of one spin that an input can name, with the solvers and states that they need.
#pragma once

#include <string>

namespace Kestrel {
namespace AsqtadFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace AsqtadFermActEnv
namespace KleinGordonFermActEnv {
extern const std::string name;
bool registerAll();
} // namespace KleinGordonFermActEnv
namespace StaggeredTypeFermActsEnv {
bool registerAll();
}
} // namespace Kestrel
