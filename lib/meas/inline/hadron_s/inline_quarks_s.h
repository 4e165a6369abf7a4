// The measurements that make sources, propagators and smeared sinks of staggered quarks.
#pragma once

#include <string>

namespace Kestrel {
namespace InlineStaggeredMakeSourceEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineStaggeredMakeSourceEnv
namespace InlineStaggeredPropagatorEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineStaggeredPropagatorEnv
namespace InlineStaggeredSinkSmearEnv {
extern const std::string name;
bool registerAll();
} // namespace InlineStaggeredSinkSmearEnv
namespace InlineStaggeredFermStateEnv { // "APPLY_FERM_STATE", unless that of four spins has the name already
extern const std::string name;
bool registerAll();
} // namespace InlineStaggeredFermStateEnv
} // namespace Kestrel
