// From a source to a smeared propagator for fields of one spin: the measurements of four spins under other names.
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
namespace InlineStaggeredFermStateEnv { // has the name of the four-spin one, and the first to register keeps it
extern const std::string name;
bool registerAll();
} // namespace InlineStaggeredFermStateEnv
} // namespace Kestrel
